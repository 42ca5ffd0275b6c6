#pragma once

// Penner's easing equations: the value at time t of a change by c from b that takes d.

float easeSineIn (float t, float b, float c, float d);
float easeSineOut (float t, float b, float c, float d);
float easeSineInOut (float t, float b, float c, float d);
float easeQuadIn (float t, float b, float c, float d);
float easeQuadOut (float t, float b, float c, float d);
float easeQuadInOut (float t, float b, float c, float d);
float easeCircIn (float t, float b, float c, float d);
float easeCircOut (float t, float b, float c, float d);
float easeCircInOut (float t, float b, float c, float d);
float easeBackIn (float t, float b, float c, float d);
float easeBackOut (float t, float b, float c, float d);
float easeBackInOut (float t, float b, float c, float d);
float easeElasticIn (float t, float b, float c, float d);
float easeElasticOut (float t, float b, float c, float d);
float easeElasticInOut (float t, float b, float c, float d);
float easeBounceIn (float t, float b, float c, float d);
float easeBounceOut (float t, float b, float c, float d);
float easeBounceInOut (float t, float b, float c, float d);

/** One of the curves above, by its place in the list; 0 for any other type. */
float easeValue (int easingType, float t, float b, float c, float d);

/** The types that panels use: fades in and out, sliding out of view and into view. */
enum EasingType
{
    easeFadeIn = 0,
    easeFadeOut = 1,
    easeLeave = 9,
    easeEnter = 10
};
