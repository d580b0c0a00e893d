import { oneOf } from '../../elements/property.ts';

/** Properties that the elements of all visualizations have. Each element adds its own. */
export const plxProperties = {
  /** Whether the drawing adapts when the size of its element changes. */
  trackResize: oneOf('on', 'off').or('on'),
};

/** Methods by which applications' tests find the parts of a drawing. */
export const plxMethods = ['getNodeBySubId', 'getSubIdByNode'] as const;
