/*
 * Follows drag events over the map and shows a highlighted copy of the area under the pointer
 * while the application accepts a drop there. Each dragover schedules one update for the next
 * frame, and every change of the highlight goes through #show, which keeps at most one copy on the
 * map. destroy must be called to remove the listeners and the copy.
 */
import { findOwner } from '../plx/scene/owners.ts';
import { SolidFill } from '../plx/scene/solidFill.ts';
import { Path } from '../plx/shapes/path.ts';
import type { Shape } from '../plx/shapes/shape.ts';
import { Agent } from '../plx/util/agent.ts';
import { toCss } from './areaLook.ts';
import { ThematicMapDataArea } from './items/dataArea.ts';
import { paintRing } from './items/looks.ts';
import { ThematicMapArea } from './items/mapArea.ts';
import type { MapView } from './items/view.ts';

/** Highlights the area under a dragged item if the application accepts the item there. */
export class DropFeedback {
  readonly #view: MapView;
  /**
   * One signal removes all three listeners at once.
   */
  readonly #listening = new AbortController();
  #frameRequest = 0;
  #area: Path | undefined;
  #highlight: Shape | undefined;

  constructor(view: MapView) {
    this.#view = view;
    const root = view.getCtx().getContainer();
    const { signal } = this.#listening;
    const listen = (type: 'dragover' | 'dragleave' | 'drop', listener: (event: DragEvent) => void) =>
      root.addEventListener(type, listener, { signal });
    listen('dragover', (event) => this.#scheduleUpdate(event));
    listen('drop', () => this.#show(undefined));
    listen('dragleave', ({ relatedTarget }) => {
      // dragleave also bubbles up when the pointer moves between elements inside the map. Only a
      // move to something outside, or to no known element, clears the highlight.
      if (!(relatedTarget instanceof Node && root.contains(relatedTarget))) this.#show(undefined);
    });
  }

  destroy(): void {
    this.#listening.abort();
    this.#show(undefined);
  }

  /** Waits until all listeners have been called, since each of them can accept the item. */
  #scheduleUpdate(event: DragEvent): void {
    const area = event.target instanceof Node ? this.#findArea(event.target) : undefined;
    // Several dragover events within a frame lead to one update, for the latest of them.
    cancelAnimationFrame(this.#frameRequest);
    this.#frameRequest = requestAnimationFrame(() => this.#show(event.defaultPrevented ? area : undefined));
  }

  #findArea(target: Node): Path | undefined {
    const peer = this.#view.getEventManager()?.GetLogicalObject(findOwner(target));
    const drawn =
      peer instanceof ThematicMapArea || peer instanceof ThematicMapDataArea ? peer.getDisplayable() : undefined;
    return drawn instanceof Path ? drawn : undefined;
  }

  #show(area: Path | undefined): void {
    // Without this, an update still pending from the last dragover could bring the highlight back
    // after a drop or after destroy.
    cancelAnimationFrame(this.#frameRequest);
    // dragover fires repeatedly over the same area, and the copy need not be rebuilt each time.
    if (area === this.#area) return;
    this.#highlight?.removeFromParent();
    this.#highlight?.destroy();
    this.#area = area;
    this.#highlight = area && this.#createShape(area);
    // Goes into the container around the area's own pane. An area that is no longer attached gets
    // no visible highlight.
    if (this.#highlight) area?.getParent()?.getParent()?.addChild(this.#highlight);
  }

  #createShape(area: Path): Shape {
    const { dropTargetStyle, dataAreaDefaults } = this.#view.getOptions().styleDefaults ?? {};
    const { backgroundColor, borderColor = Agent.getFocusColor(), ...css } = toCss(dropTargetStyle);
    const shape = area.copyShape();
    // Without a background color the copy has no fill, so the area beneath stays visible inside
    // the ring.
    shape.setFill(backgroundColor ? new SolidFill(String(backgroundColor)) : undefined);
    shape.setStyle(css);
    paintRing(shape, String(borderColor), dataAreaDefaults?.hoverColor);
    return shape;
  }
}
