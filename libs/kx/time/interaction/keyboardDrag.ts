import type { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import type { TimeComponent } from '../component/timeComponent.ts';
import type { TimeScaleName } from '../scales.ts';
import type { TimeShift } from './dragKind.ts';
import { DragStep } from './dragStep.ts';
import { isStepAllowed } from './stepLimits.ts';
import type { TimeDrag } from './timeDrag.ts';

/** A drag by the arrow keys. */
export abstract class KeyboardDrag<Component extends TimeComponent, Drag extends TimeDrag> {
  readonly drag: Drag;
  protected readonly component: Component;
  /** Combined effect of all keys so far. */
  protected shift: TimeShift = (time) => time;
  readonly #step: DragStep;

  constructor(component: Component, drag: Drag) {
    this.component = component;
    this.drag = drag;
    this.#step = new DragStep(component.getTimeAxis()?.getScale());
  }

  /** Scale whose intervals are the steps of the arrow keys. Undefined for a custom scale. */
  getScale(): TimeScaleName | undefined {
    return this.#step.getScale();
  }

  /** Returns whether the key has a meaning in this drag. */
  handleKey(event: ToolkitKeyboardEvent): boolean {
    const direction = this.getDirection(event.keyCode);
    if (!direction) return this.#step.handleKey(event);
    this.#stepTime(direction);
    return true;
  }

  /** Returns the direction along the time axis in which the key moves items. */
  protected abstract getDirection(keyCode: number): 'next' | 'previous' | undefined;
  /** Moves the dragged items by `shift`, and scrolls them into view. */
  protected abstract show(): void;

  #stepTime(direction: 'next' | 'previous'): void {
    const { component, drag } = this;
    const axis = component.getTimeAxis();
    if (!axis) return;
    const { kind } = drag;
    const { start, end } = drag.getTimes();
    const scale = this.#step.getScale();
    const step: TimeShift = (time) => axis.getAdjacentDate(time, scale, direction).getTime();
    const newTimes = { start: kind === 'end' ? start : step(start), end: kind === 'start' ? end : step(end) };
    const range = { start: component.getStartTime(), end: component.getEndTime() };
    if (!isStepAllowed(kind, direction, newTimes, range, drag.getLeastDuration())) return;
    const previousShift = this.shift;
    this.shift = (time) => step(previousShift(time));
    this.show();
  }
}
