varying vec2 TextCoordOut0, TextCoordOut1, TextCoordOut2, TextCoordOut3, TextCoordOut4, TextCoordOut5, TextCoordOut6;
