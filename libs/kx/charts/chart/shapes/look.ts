import type { Displayable } from '../../../plx/scene/displayable.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';

/** Gives a shape the classes and the inline style that the application has set for it. */
export function applyOwnLook(shape: Displayable, className: string | undefined, style: CSSStyle | undefined): void {
  if (className) shape.addClassName(className);
  if (style && !style.isEmpty()) shape.setStyle(CSSStyle.cssStringToObject(style.toString()));
}
