import { Dimension } from '../geom/dimension.ts';

/** Width and height inside the padding, also of an element that is not displayed but has a size of its own. */
export function contentSizeOf(element: Element): Dimension {
  const style = getComputedStyle(element);
  const sum = (names: readonly string[]) =>
    names.reduce((total, name) => total + (Number.parseFloat(style.getPropertyValue(name)) || 0), 0);
  const isWhole = style.boxSizing === 'border-box';
  const inside = (size: string, sides: readonly [string, string]) => {
    const around = isWhole ? sum(sides.flatMap((side) => [`padding-${side}`, `border-${side}-width`])) : 0;
    return Math.max(0, (Number.parseFloat(size) || 0) - around);
  };
  return new Dimension(inside(style.width, ['left', 'right']), inside(style.height, ['top', 'bottom']));
}
