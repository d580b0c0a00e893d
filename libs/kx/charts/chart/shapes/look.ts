import type { Displayable } from '../../../plx/scene/displayable.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';

/** Sets the classes and the inline style that the application has specified for a shape. */
export function applyCustomStyle(shape: Displayable, className: string | undefined, style: CSSStyle | undefined): void {
  if (className) shape.addClassName(className);
  if (style && !style.isEmpty()) shape.setStyle(CSSStyle.cssStringToObject(style.toString()));
}
