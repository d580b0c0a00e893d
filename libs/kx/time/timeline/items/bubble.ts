import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Context } from '../../../plx/scene/context.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { DragKind } from '../../interaction/dragKind.ts';
import type { ItemPlace } from '../layout/itemPlaces.ts';
import type { TimelineItemRecord } from '../timelineOptions.ts';
import { BUBBLE_RADIUS, RING_MARGIN } from '../timelineStyles.ts';

export type ItemEffect = 'hover' | 'selected' | 'focus' | 'dragged';

/** In pixels. Handles of short bubbles are narrower. */
const HANDLE_WIDTH = 10;

const MOVE_HANDLE = 'kx-draggable kx-timeline-move-handle';

/** Applications can also use these classes in their own bubble content. */
const handleClasses: ReadonlyMap<string, DragKind> = new Map([
  ['kx-timeline-move-handle', 'move'],
  ['kx-timeline-resize-handle-start', 'start'],
  ['kx-timeline-resize-handle-end', 'end'],
]);

/** Draws an item's bubble: a card with its content, and a ring that shows hover, selection, focus and dragging. */
export class Bubble {
  readonly node: Container;
  readonly #ring: Rect;
  readonly #card: Rect;
  readonly #content: Container;
  #handles: readonly Rect[] = [];

  constructor(context: Context, parent: Container) {
    this.node = parent;
    this.#ring = new Rect(context);
    this.#ring.setClassName('kx-timeline-item-ring').setCornerRadius(BUBBLE_RADIUS + RING_MARGIN);
    this.#card = new Rect(context);
    this.#card.setCornerRadius(BUBBLE_RADIUS);
    this.#content = new Container(context);
    for (const part of [this.#ring, this.#card, this.#content]) parent.addChild(part);
  }

  /** Contains the texts, or the application's content. */
  getContent(): Container {
    return this.#content;
  }

  setLook({ svgClassName, svgStyle }: TimelineItemRecord, isSpan: boolean): void {
    const kind = isSpan ? 'kx-timeline-item-span' : 'kx-timeline-item-card';
    this.#card.setClassName([kind, svgClassName].filter(Boolean).join(' '));
    this.#card.setStyle(typeof svgStyle === 'string' ? CSSStyle.cssStringToObject(svgStyle) : svgStyle);
  }

  /** The box is in the coordinates of the parent. */
  place(box: Rectangle, { cardAt, cardLength, contentAt }: ItemPlace, contentWidth: number, isVertical: boolean): void {
    const isMirrored = Agent.isRightToLeft(this.node.getCtx());
    const toX = (at: number, width: number) => (isMirrored ? box.w - at - width : at);
    const [x, w] = isVertical ? [0, box.w] : [toX(cardAt, cardLength), cardLength];
    this.node.setTranslate(box.x, box.y);
    this.#card.setRect(x, 0, w, box.h);
    this.#ring.setRect(x - RING_MARGIN, -RING_MARGIN, w + 2 * RING_MARGIN, box.h + 2 * RING_MARGIN);
    this.#content.setTranslateX(isVertical ? 0 : toX(contentAt, contentWidth));
    this.#placeHandles(isVertical, isMirrored);
  }

  showEffect(effect: ItemEffect, isOn: boolean): void {
    if (isOn) this.node.addClassName(`kx-${effect}`);
    else this.node.removeClassName(`kx-${effect}`);
  }

  setMovable(isMovable: boolean): void {
    if (isMovable) this.node.addClassName(MOVE_HANDLE);
    else this.node.removeClassName(MOVE_HANDLE);
  }

  /** Adds or removes the handles for changing the start and end of the item. */
  setResizable(isResizable: boolean): void {
    if (isResizable === this.#handles.length > 0) return;
    for (const handle of this.#handles) handle.removeFromParent();
    const ends = isResizable ? (['start', 'end'] as const) : [];
    this.#handles = ends.map((end) => {
      const handle = new Rect(this.node.getCtx());
      handle.setInvisibleFill();
      handle.setClassName(`kx-draggable kx-timeline-resize-handle-${end}`);
      this.node.addChild(handle);
      return handle;
    });
  }

  /** Returns the change that a drag makes if it starts on this node. Undefined if the node isn't in a handle. */
  getHandleAt(target: Element): DragKind | undefined {
    const handle = target.closest('.kx-draggable');
    const names = handle && this.node.getElem().contains(handle) ? [...handle.classList] : [];
    return names.map((name) => handleClasses.get(name)).find(Boolean);
  }

  /** Places the handles at both ends along the time axis, which are the top and the bottom if it's vertical. */
  #placeHandles(isVertical: boolean, isMirrored: boolean): void {
    const [x, width, height] = [this.#card.getX(), this.#card.getWidth(), this.#card.getHeight()];
    const [from, length] = isVertical ? [0, height] : [x, width];
    // The middle stays free, so that users can move the item.
    const inside = Math.min(HANDLE_WIDTH, length / 3);
    const outside = Agent.isTouchDevice() ? HANDLE_WIDTH : 2;
    const ends = [from - outside, from + length - inside];
    if (isMirrored && !isVertical) ends.reverse();
    for (const [index, handle] of this.#handles.entries()) {
      const at = ends[index] ?? from;
      if (isVertical) handle.addClassName('kx-timeline-upright');
      else handle.removeClassName('kx-timeline-upright');
      const thickness = inside + outside;
      handle.setRect(...(isVertical ? ([x, at, width, thickness] as const) : ([at, 0, thickness, height] as const)));
    }
  }
}
