import { styleOf } from './interpolation.ts';

/** Components write these as attributes: `propsOf` tells them from what belongs into the style. */
export const ariaInterpolations = {
  'aria-label': styleOf('aria-label'),
  'aria-labelledby': styleOf('aria-labelledby'),
  'aria-describedby': styleOf('aria-describedby'),
  'aria-hidden': styleOf<'aria-hidden', boolean>('aria-hidden'),
};
