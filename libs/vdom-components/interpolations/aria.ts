import { styleOf } from './interpolation.ts';

/** `propsOf` sets these as attributes of the element, not as styles. */
export const ariaInterpolations = {
  'aria-label': styleOf('aria-label'),
  'aria-labelledby': styleOf('aria-labelledby'),
  'aria-describedby': styleOf('aria-describedby'),
  'aria-hidden': styleOf<'aria-hidden', boolean>('aria-hidden'),
};
