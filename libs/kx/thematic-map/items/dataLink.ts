/*
 * Shows a link as a path and keeps its end points and the items at its ends, if it refers to any.
 * The names of these items describe the link to screen readers when it has no text of its own. New
 * links fade in, updated ones replace their predecessors without a transition, and deleted ones
 * fade out in the animation's container.
 */
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { AnimFadeIn, AnimFadeOut } from '../../plx/anim/fades.ts';
import type { Peer } from '../../plx/component/contract.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import type { Point } from '../../plx/geom/point.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Path } from '../../plx/shapes/path.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import type { ThematicMapDataLayer } from '../dataLayer.ts';
import type { LinkOptions, PlaceOptions } from '../mapOptions.ts';
import { MapItem } from './mapItem.ts';

/**
 * The same phase number that inserted areas and markers use.
 */
const INSERT = 2;

interface LinkEnds {
  readonly start: Point;
  readonly end: Point;
  /** Item at which the link starts, if the link refers to one. */
  readonly startItem?: MapItem | undefined;
  readonly endItem?: MapItem | undefined;
}

export class ThematicMapDataLink extends MapItem<LinkOptions> {
  readonly #path: Path;
  readonly #ends: LinkEnds;

  constructor(dataLayer: ThematicMapDataLayer, data: LinkOptions, path: Path, ends: LinkEnds) {
    super(dataLayer, data, path);
    this.#path = path;
    this.#ends = ends;
  }

  getStartPoint(): Point {
    return this.#ends.start;
  }

  getEndPoint(): Point {
    return this.#ends.end;
  }

  getStartMarker(): MapItem | undefined {
    return this.#ends.startItem;
  }

  getEndMarker(): MapItem | undefined {
    return this.#ends.endItem;
  }

  override getDatatipColor(): string | undefined {
    return this.data.color;
  }

  animateInsert(handler: DataAnimationHandler): void {
    handler.add(new AnimFadeIn(handler.getCtx(), this.#path, handler.getAnimDur()), INSERT);
  }

  animateUpdate(_handler: DataAnimationHandler, old: Peer): void {
    // The new path is already drawn in its final form, so the old one only has to go.
    if (old instanceof ThematicMapDataLink) old.remove();
  }

  animateDelete(handler: DataAnimationHandler, container: Container): void {
    // The pane of the links is scaled with the map, but the container of the animation isn't, so the link gets the
    // pane's scale.
    const { a = 1, d = 1 } = this.#path.getParent()?.getMatrix() ?? {};
    // The scale has to be read before `addChild`, which gives the path another parent. Without a
    // parent, it's 1.
    this.#path.setMatrix(new Matrix(a, 0, 0, d));
    container.addChild(this.#path);
    handler.add(new AnimFadeOut(handler.getCtx(), this.#path, handler.getAnimDur()));
  }

  /** Returns the names of both ends, beginning with the start. */
  protected override getFallbackDescription(): string | undefined {
    const names = [this.getStartMarker(), this.getEndMarker()].map(
      (item) => item?.getShortDesc() ?? item?.getLabelText(),
    );
    // Missing names are dropped, so a link with one named end gets just that name without a dash,
    // and a link with none gets undefined.
    return names.filter(Boolean).join(' – ') || undefined;
  }

  protected override getEffectShape(): Shape {
    return this.#path;
  }

  protected override createRing(): Shape {
    return this.#path.copyShape();
  }

  override getPlace(): PlaceOptions {
    // Leaves `location`, `x` and `y` undefined in the data context.
    return {};
  }
}
