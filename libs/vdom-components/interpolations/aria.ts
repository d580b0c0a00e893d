import { styleOf } from './interpolation.ts';

/** `propsOf` turns these into attributes of the element, not into styles. */
export const ariaInterpolations = {
  'aria-label': styleOf('aria-label'),
  'aria-labelledby': styleOf('aria-labelledby'),
  'aria-describedby': styleOf('aria-describedby'),
  'aria-hidden': styleOf<'aria-hidden', boolean>('aria-hidden'),
};
