import { oneOf } from '../../elements/property.ts';

/** What the elements of all visualisations have. Each adds its own. */
export const plxProperties = {
  /** Whether it is drawn again when its element gets another size. */
  trackResize: oneOf('on', 'off').or('on'),
};

/** By these, tests of applications find the parts of a drawing. */
export const plxMethods = ['getNodeBySubId', 'getSubIdByNode'] as const;
