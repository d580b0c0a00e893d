export const strings = {
  labelHue: 'Hue',
  labelOpacity: 'Opacity',
  labelThumbDesc: 'The left and right arrow keys change the saturation, up and down the lightness.',
  /** Describes the current color to screen readers when the thumb moves. */
  labelShade: 'Saturation {saturation}%, lightness {lightness}%, opacity {opacity}%',
};
