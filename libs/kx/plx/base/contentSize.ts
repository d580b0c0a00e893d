import { Dimension } from '../geom/dimension.ts';

const lengthOf = (text: string) => Number.parseFloat(text) || 0;
/** Of both sides. Most elements have nothing around them, which one value tells for all sides. */
const around = (all: string, read: () => readonly string[]) =>
  all === '0px' ? 0 : read().reduce((sum, each) => sum + lengthOf(each), 0);

/** Width and height inside the padding, also of an element that is not displayed but has a size of its own. */
export function contentSizeOf(element: Element): Dimension {
  const style = getComputedStyle(element);
  const { width, height, boxSizing } = style;
  if (boxSizing !== 'border-box') return new Dimension(lengthOf(width), lengthOf(height));
  const { padding, borderWidth } = style;
  const across =
    around(padding, () => [style.paddingLeft, style.paddingRight]) +
    around(borderWidth, () => [style.borderLeftWidth, style.borderRightWidth]);
  const along =
    around(padding, () => [style.paddingTop, style.paddingBottom]) +
    around(borderWidth, () => [style.borderTopWidth, style.borderBottomWidth]);
  return new Dimension(Math.max(0, lengthOf(width) - across), Math.max(0, lengthOf(height) - along));
}
