import { Animator } from '../../../plx/anim/animator.ts';
import { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../../plx/anim/dataAnimationHandler.ts';
import { AnimFadeIn, AnimFadeOut } from '../../../plx/anim/fades.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import type { Peer } from '../../../plx/component/contract.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import type { Chart } from '../chart.ts';
import type { ChartPeer, ChartView } from '../contract.ts';
import { isNested } from '../data/items.ts';
import { ChartBoxAndWhisker } from '../shapes/boxAndWhisker.ts';
import { ChartCandlestick } from '../shapes/candlestick.ts';

/** Of the time that a whole change takes. */
const UPDATE_SHARE = 0.75;
const INSERT_SHARE = 0.5;
const DELETE_SHARE = 0.5;

/** Old items go first, then those that stay move, then new ones come. */
const PHASES = { delete: 0, update: 1, insert: 2 } as const;

/** A change of data, from the chart as it was to the chart as it is. */
export interface DataChange {
  readonly before: ChartView;
  readonly chart: Chart;
  /** In seconds. */
  readonly duration: number;
}

/** Shapes that know how they come and go. */
interface Passing extends Displayable {
  getInsertAnim(duration: number): Playable;
  getDeleteAnim(duration: number): Playable;
}

const isPassing = (shape: Displayable): shape is Passing => 'getInsertAnim' in shape && 'getDeleteAnim' in shape;

const isSameFill = (one: Fill | undefined, other: Fill | undefined) =>
  one === other || (one !== undefined && other !== undefined && 'equals' in one && one.equals(other));

/** How the shape of one item gets from the old data to the new ones. Old and new shapes with the same id belong together. */
export class ChartDataChangeHandler<Shape extends Displayable = Displayable> implements Peer {
  readonly peer: ChartPeer;
  readonly shape: Shape;
  protected readonly change: DataChange;
  #id: string;

  constructor(peer: ChartPeer, shape: Shape, change: DataChange, suffix = '') {
    this.peer = peer;
    this.shape = shape;
    this.change = change;
    const item = peer.getNestedDataItemIndex();
    this.#id = `${peer.getId?.()}${isNested(item) ? `/${item}` : ''}${suffix}`;
  }

  getId(): string {
    return this.#id;
  }

  setId(id: string): void {
    this.#id = id;
  }

  animateUpdate(handler: DataAnimationHandler, old: Peer): void {
    if (old instanceof ChartDataChangeHandler) handler.add(this.CreateUpdate(old), PHASES.update);
  }

  animateInsert(handler: DataAnimationHandler): void {
    handler.add(this.CreateInsert(this.change.duration * INSERT_SHARE), PHASES.insert);
  }

  animateDelete(handler: DataAnimationHandler, container: Container): void {
    container.addChild(this.shape);
    handler.add(this.CreateDelete(this.change.duration * DELETE_SHARE), PHASES.delete);
  }

  protected get UpdateDuration(): number {
    return this.change.duration * UPDATE_SHARE;
  }

  /** Undefined where nothing is seen to change. */
  protected CreateUpdate({ shape: old }: ChartDataChangeHandler): Playable | undefined {
    const { shape } = this;
    if (shape instanceof ChartCandlestick && old instanceof ChartCandlestick) {
      return shape.getUpdateAnim(this.UpdateDuration, old);
    }
    if (shape instanceof ChartBoxAndWhisker && old instanceof ChartBoxAndWhisker) {
      return shape.getUpdateAnim(this.UpdateDuration, old);
    }
    return undefined;
  }

  protected CreateInsert(duration: number): Playable {
    const { shape } = this;
    if (isPassing(shape)) return shape.getInsertAnim(duration);
    const animation = new AnimFadeIn(shape.getCtx(), shape, duration);
    // It is not to be seen while others still move.
    animation.initialize();
    return animation;
  }

  protected CreateDelete(duration: number): Playable {
    const { shape } = this;
    return isPassing(shape) ? shape.getDeleteAnim(duration) : new AnimFadeOut(shape.getCtx(), shape, duration);
  }
}

/** A shape whose place is a list of numbers. */
export interface Movable extends Displayable {
  getAnimParams(): number[];
  setAnimParams(params: readonly number[], indicator?: Displayable): void;
  getFill(): Fill | undefined;
  setFill(fill?: Fill): void;
}

interface Start {
  readonly params: readonly number[];
  /** Undefined where the colour stays. */
  readonly fill: Fill | undefined;
  readonly indicator?: Displayable | undefined;
}

/** Leads a shape from there to where it is. */
export function moveShape(shape: Movable, duration: number, { params, fill, indicator }: Start): CustomAnimation {
  const animation = new CustomAnimation(shape.getCtx(), shape, duration);
  const animator = animation.getAnimator();
  const destination = shape.getAnimParams();
  const move = (next: readonly number[]) => shape.setAnimParams(next);
  animator.addProp(Animator.TYPE_NUMBER_ARRAY, shape, shape.getAnimParams, move, destination);
  shape.setAnimParams(params, indicator);
  if (fill) {
    const paint = (next: Fill | undefined) => shape.setFill(next);
    animator.addProp(Animator.TYPE_FILL, shape, shape.getFill, paint, shape.getFill());
    shape.setFill(fill);
  }
  return animation;
}

export const areParamsEqual = (one: readonly number[], other: readonly number[]) =>
  one.length === other.length && one.every((value, index) => value === other[index]);

/** The fill from which a shape gets to its own. Undefined where both have the same. */
export const getChangedFill = (old: Fill | undefined, now: Fill | undefined): Fill | undefined =>
  isSameFill(old, now) ? undefined : old;
