uniform float u_depthFusion, u_singleDabReliefFusion;

// How far the dab's relief melts into what lies under it. Its third option tells a dab that continues a stroke from one
// that stands alone.
float wetness()
{
    float fusion = u_options.z >= 0.0005 ? 1.0 : u_options.z >= 0.0001 ? u_singleDabReliefFusion : 0.0;
    return min (fusion * u_depthFusion, 0.9);
}
