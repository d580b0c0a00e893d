export const strings = {
  labelHue: 'Hue',
  labelOpacity: 'Opacity',
  labelThumbDesc: 'Use the left and right arrow keys for saturation, and up and down for lightness.',
  /** Describes the current color to screen readers when the thumb moves. */
  labelShade: 'Saturation {saturation}%, lightness {lightness}%, opacity {opacity}%',
};
