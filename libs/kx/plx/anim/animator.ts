import { isMotionReduced } from '../../kernel/animation/motion.ts';
import type { Context } from '../scene/context.ts';
import type { ScheduledAnimation } from './animationScheduler.ts';
import { Easing, type EasingFunction } from './easing.ts';
import { type AnimatedType, type AnimatedValues, interpolate } from './interpolate.ts';
import { NextFrame } from './nextFrame.ts';

interface AnimatedProperty {
  readonly destination: unknown;
  /** Reads the current value as the start value. */
  readStartValue(): void;
  moveTo(progress: number): void;
}

export const DEFAULT_DURATION = 0.5;

/** True if the drawing is offscreen or the user prefers reduced motion. Animations then end as soon as they start. */
export const shouldSkipAnimation = (context: Context): boolean => context.isOffscreen() || isMotionReduced();

/** Animates properties from their current values to given destinations. Times are in seconds. */
export class Animator implements ScheduledAnimation {
  static readonly TYPE_NUMBER = 'typeNumber';
  static readonly TYPE_NUMBER_ARRAY = 'typeNumberArray';
  static readonly TYPE_MATRIX = 'typeMatrix';
  static readonly TYPE_RECTANGLE = 'typeRectangle';
  static readonly TYPE_POINT = 'typePoint';
  static readonly TYPE_COLOR = 'typeColor';
  static readonly TYPE_COLOR_ARRAY = 'typeColorArray';
  static readonly TYPE_FILL = 'typeFill';
  static readonly TYPE_STROKE = 'typeStroke';
  static readonly TYPE_POLYLINE = 'typePolyline';
  static readonly TYPE_PATH = 'typePath';
  static readonly TYPE_GROW_POLYLINE = 'typeGrowPolyline';
  static readonly TYPE_GROW_PATH = 'typeGrowPath';

  readonly #context: Context;
  readonly #duration: number;
  readonly #delay: number;
  readonly #pendingStart = new NextFrame();
  /** Animated properties by target object and getter. */
  readonly #properties = new Map<object, Map<unknown, AnimatedProperty>>();
  #easing: EasingFunction;
  #onInit: (() => void) | undefined;
  #onEnd: (() => void) | undefined;
  #state: 'new' | 'waiting' | 'running' | 'ended' = 'new';
  #isInitialized = false;
  #startTime = 0;

  constructor(context: Context, duration?: number, delay = 0, easing: EasingFunction = Easing.cubicInOut) {
    this.#context = context;
    this.#duration = duration || DEFAULT_DURATION;
    this.#delay = delay;
    this.#easing = easing;
  }

  /**
   * Example: `addProp(Animator.TYPE_NUMBER, bar, bar.getAlpha, bar.setAlpha, 0)`. Another call with the same getter
   * changes the destination.
   */
  addProp<Type extends AnimatedType, Target extends object>(
    type: Type,
    target: Target,
    getter: (this: Target) => AnimatedValues[Type],
    setter: (this: Target, value: AnimatedValues[Type]) => void,
    destination: AnimatedValues[Type],
  ): void {
    let from = destination;
    const property: AnimatedProperty = {
      destination,
      readStartValue() {
        from = getter.call(target);
      },
      moveTo: (progress) => setter.call(target, interpolate(type, from, destination, progress)),
    };
    const properties = this.#properties.get(target) ?? new Map<unknown, AnimatedProperty>();
    this.#properties.set(target, properties.set(getter, property));
    if (this.#isInitialized) property.readStartValue();
  }

  /**
   * Returns the destination of a property. If the property isn't animated, returns undefined or, with `orCurrent`, its
   * current value.
   */
  getDestVal<Target extends object, Value>(target: Target, getter: (this: Target) => Value, orCurrent: true): Value;
  getDestVal<Target extends object, Value>(target: Target, getter: (this: Target) => Value): Value | undefined;
  getDestVal<Target extends object>(target: Target, getter: (this: Target) => unknown, orCurrent = false): unknown {
    const property = this.#properties.get(target)?.get(getter);
    if (property) return property.destination;
    return orCurrent ? getter.call(target) : undefined;
  }

  setEasing(easing: EasingFunction): void {
    this.#easing = easing;
  }

  getOnInit(): (() => void) | undefined {
    return this.#onInit;
  }

  /** The callback is called once, before the start values are read. */
  setOnInit(callback: (() => void) | undefined): void {
    this.#onInit = callback;
  }

  getOnEnd(): (() => void) | undefined {
    return this.#onEnd;
  }

  /** The callback is called once, no matter how the animation ends. */
  setOnEnd(callback: (() => void) | undefined): void {
    this.#onEnd = callback;
  }

  isRunning(): boolean {
    return this.#state === 'running';
  }

  /** Starts in the next frame, or right now if `isImmediate`. An animation that has ended starts over. */
  play(isImmediate = false): void {
    if (isImmediate) {
      this.#begin();
    } else if (this.#state !== 'running') {
      this.#state = 'waiting';
      this.#pendingStart.request(() => this.#begin());
    }
  }

  /** Stops at the current values, or jumps to the end. */
  stop(jumpToEnd = false): void {
    if (this.#state === 'ended') return;
    if (jumpToEnd) {
      this.#attempt(() => {
        this.#initialize();
        this.#moveTo(1);
      });
    }
    this.#end();
  }

  processTime(now: number): boolean {
    const elapsed = (now - this.#startTime) / 1000;
    const progress = Math.min(1, (elapsed - this.#delay) / this.#duration);
    if (this.#state !== 'running' || progress < 0) return false;
    this.#attempt(() => this.#moveTo(progress));
    if (progress < 1) return false;
    this.#end();
    return true;
  }

  #begin(): void {
    this.#pendingStart.cancel();
    if (this.#state !== 'running') {
      this.#state = 'running';
      this.#attempt(() => this.#initialize());
      this.#startTime = Date.now();
      this.#context.getScheduler().addScheduled(this);
    }
    if (shouldSkipAnimation(this.#context)) this.stop(true);
  }

  /** Ends the animation if a step throws, so that nothing keeps waiting for its end. */
  #attempt(step: () => void): void {
    try {
      step();
    } catch (error) {
      this.#end();
      throw error;
    }
  }

  #initialize(): void {
    if (this.#isInitialized) return;
    this.#onInit?.();
    this.#isInitialized = true;
    for (const property of this.#allProperties()) property.readStartValue();
  }

  #moveTo(progress: number): void {
    const eased = this.#easing(progress);
    for (const property of this.#allProperties()) property.moveTo(eased);
  }

  #allProperties(): readonly AnimatedProperty[] {
    return [...this.#properties.values()].flatMap((properties) => [...properties.values()]);
  }

  #end(): void {
    this.#pendingStart.cancel();
    this.#context.getScheduler().removeScheduled(this);
    this.#state = 'ended';
    const callback = this.#onEnd;
    this.#onEnd = undefined;
    callback?.();
  }
}
