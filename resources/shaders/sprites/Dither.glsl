float hash1 (float n) { return fract (sin (n) * 43758.5453); }
float hash2 (vec2 place) { return hash1 (dot (place, vec2 (12.9898, 78.233))); }
float ditherAt (vec2 pixel) { return (hash2 (pixel) - 0.5) / 255.0; }
