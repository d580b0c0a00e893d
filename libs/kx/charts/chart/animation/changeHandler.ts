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

/** Shares of the total duration of a change. */
const UPDATE_SHARE = 0.75;
const INSERT_SHARE = 0.5;
const DELETE_SHARE = 0.5;

/** Deleted items disappear first, then the remaining ones move, then new ones appear. */
const PHASES = { delete: 0, update: 1, insert: 2 } as const;

/** A change of the data, with the chart before and after it. */
export interface DataChange {
  readonly before: ChartView;
  readonly chart: Chart;
  /** Duration in seconds. */
  readonly duration: number;
}

/** A shape with its own animations for appearing and disappearing. */
interface SelfAnimated extends Displayable {
  getInsertAnim(duration: number): Playable;
  getDeleteAnim(duration: number): Playable;
}

const isSelfAnimated = (shape: Displayable): shape is SelfAnimated =>
  'getInsertAnim' in shape && 'getDeleteAnim' in shape;

const isSameFill = (one: Fill | undefined, other: Fill | undefined) =>
  one === other || (one !== undefined && other !== undefined && 'equals' in one && one.equals(other));

/** Animates the shape of an item from the old data to the new. Old and new shapes with the same ID belong together. */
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

  /** Undefined if there is no visible change. */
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
    if (isSelfAnimated(shape)) return shape.getInsertAnim(duration);
    const animation = new AnimFadeIn(shape.getCtx(), shape, duration);
    // Hides the shape while others still move.
    animation.initialize();
    return animation;
  }

  protected CreateDelete(duration: number): Playable {
    const { shape } = this;
    return isSelfAnimated(shape) ? shape.getDeleteAnim(duration) : new AnimFadeOut(shape.getCtx(), shape, duration);
  }
}

/** A shape whose position is a list of numbers. */
export interface Movable extends Displayable {
  getAnimParams(): number[];
  setAnimParams(params: readonly number[], indicator?: Displayable): void;
  getFill(): Fill | undefined;
  setFill(fill?: Fill): void;
}

interface StartState {
  readonly params: readonly number[];
  /** Undefined if the color doesn't change. */
  readonly fill: Fill | undefined;
  readonly indicator?: Displayable | undefined;
}

/** Animates a shape from a previous state to its current one. */
export function moveShape(shape: Movable, duration: number, { params, fill, indicator }: StartState): CustomAnimation {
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

/** Returns the fill that the animation starts from. Undefined if the fill doesn't change. */
export const getChangedFill = (old: Fill | undefined, now: Fill | undefined): Fill | undefined =>
  isSameFill(old, now) ? undefined : old;
