import { getSlotAssignment } from '../../elements/slots.ts';
import { Context } from '../scene/context.ts';

/** Provides the drawing for a widget. A widget inside the drawing of another one shares that drawing. */
export class DrawingArea {
  readonly context: Context;
  readonly ownsContext: boolean;
  readonly #element: HTMLElement;

  constructor(element: HTMLElement, isSized: boolean) {
    this.#element = element;
    const { parentElement: parent } = element;
    const outerContext: unknown = parent && Reflect.get(parent, '_plxcontext');
    this.ownsContext = !(outerContext instanceof Context);
    if (outerContext instanceof Context) {
      this.context = outerContext;
    } else if (isSized) {
      this.context = new Context(element, undefined, undefined, true);
    } else {
      // Marks the origin of the drawing. The drawing itself can be positioned absolutely, on top of the SVG that gives
      // the element its size.
      const reference = document.createElement('div');
      reference.style.visibility = 'hidden';
      element.append(reference);
      this.context = new Context(element, undefined, reference);
    }
  }

  /** Removes everything from the element except what the application put into its slots, such as templates. */
  destroy(): void {
    const element = this.#element;
    if (this.ownsContext) {
      this.context.destroy();
      for (const name of ['role', 'tabindex', 'aria-activedescendant']) element.removeAttribute(name);
    }
    for (const child of [...element.children]) if (!getSlotAssignment(child)) child.remove();
  }
}
