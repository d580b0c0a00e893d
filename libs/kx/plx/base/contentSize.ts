import { Dimension } from '../geom/dimension.ts';

const lengthOf = (text: string) => Number.parseFloat(text) || 0;

/** Width and height inside the padding, also of an element that is not displayed but has a size of its own. */
export function contentSizeOf(element: Element): Dimension {
  const style = getComputedStyle(element);
  const { width, height, boxSizing } = style;
  if (boxSizing !== 'border-box') return new Dimension(lengthOf(width), lengthOf(height));
  const { paddingLeft, paddingRight, paddingTop, paddingBottom } = style;
  const { borderLeftWidth, borderRightWidth, borderTopWidth, borderBottomWidth } = style;
  const inside = (size: string, ...around: readonly string[]) =>
    Math.max(
      0,
      around.reduce((rest, each) => rest - lengthOf(each), lengthOf(size)),
    );
  return new Dimension(
    inside(width, paddingLeft, paddingRight, borderLeftWidth, borderRightWidth),
    inside(height, paddingTop, paddingBottom, borderTopWidth, borderBottomWidth),
  );
}
