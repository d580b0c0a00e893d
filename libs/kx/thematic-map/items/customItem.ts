import type { TouchedElements } from '../../panzoom/index.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { DisplayableUtils } from '../../plx/scene/displayableUtils.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { AreaOptions } from '../mapOptions.ts';

/** Content that a renderer of the application has drawn. */
export type Content = Displayable | readonly SVGElement[];

/** Undefined if the result can't be part of a drawing. */
export function toContent(drawn: unknown): Content | undefined {
  if (drawn instanceof Displayable) return drawn;
  const elements = (Array.isArray(drawn) ? drawn : [drawn]).filter((part) => part instanceof SVGElement);
  return elements.length > 0 ? elements : undefined;
}

const isSame = (one: Content, other: Content) =>
  one === other ||
  (Array.isArray(one) &&
    Array.isArray(other) &&
    one.length === other.length &&
    one.every((part, at) => part === other[at]));

/**
 * Contains the application's drawing of an item, which starts at the upper left corner, and a frame that shows the
 * item's state.
 */
export class ThematicMapCustomItem extends Container {
  readonly #frame: Rect;
  readonly #touchedElements: TouchedElements;
  #content: Content;

  constructor(context: Context, content: Content, touchedElements: TouchedElements, colors: AreaOptions = {}) {
    super(context);
    this.#touchedElements = touchedElements;
    this.#frame = new Rect(context, 0, 0, 0, 0);
    this.#frame.setInvisibleFill();
    this.#frame.setStrokeAlignment('outer');
    const { hoverColor, selectedInnerColor: inner, selectedOuterColor: outer } = colors;
    this.#frame.setHoverStroke(new Stroke(inner, 1, 2), new Stroke(hoverColor, 1, 2));
    this.#frame.setSelectedStroke(new Stroke(inner, 1, 1), new Stroke(outer, 1, 2));
    this.#frame.setSelectedHoverStroke(new Stroke(inner, 1, 2), new Stroke(outer, 1, 2));
    this.addChild(this.#frame);
    this.#content = content;
    this.#add(content);
  }

  getFrame(): Rect {
    return this.#frame;
  }

  getRootElem(): Content {
    return this.#content;
  }

  /** On phones, screen readers use the frame as the item, since it covers the whole drawing. */
  override setAriaRole(role?: string, isImmediate = false): void {
    if (Agent.isTouchDevice()) this.#frame.setAriaRole(role, isImmediate);
    else super.setAriaRole(role, isImmediate);
  }

  override setAriaProperty(name: string, value: unknown, isImmediate = false): void {
    if (Agent.isTouchDevice()) this.#frame.setAriaProperty(name, value, isImmediate);
    else super.setAriaProperty(name, value, isImmediate);
  }

  updateRootElem(content: Content): void {
    if (isSame(content, this.#content)) return;
    if (this.#content instanceof Displayable) this.removeChild(this.#content);
    else for (const element of this.#content) this.#touchedElements.removeWhenReleased(element);
    this.#content = content;
    this.#add(content);
  }

  #add(content: Content): void {
    if (content instanceof Displayable) this.addChild(content);
    else this.getContainerElem().append(...content);
    this.#frame.setWidth(0).setHeight(0);
    const context = this.getCtx();
    // A visible item is measured in place, since moving it in the document would interrupt a click or touch.
    const isShown = this.isDescendantOf(context.getStage());
    const { w, h } = isShown ? this.getDimensions() : DisplayableUtils.getDimensionsForced(context, this);
    this.#frame.setWidth(w).setHeight(h);
  }
}
