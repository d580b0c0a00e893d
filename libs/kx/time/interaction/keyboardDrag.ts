import type { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import type { TimeComponent } from '../component/timeComponent.ts';
import type { TimeScaleName } from '../scales.ts';
import type { TimeShift } from './dragKind.ts';
import { DragStep } from './dragStep.ts';
import { isStepAllowed } from './stepLimits.ts';
import type { TimeDrag } from './timeDrag.ts';

/** A drag by the arrows. */
export abstract class KeyboardDrag<Component extends TimeComponent, Drag extends TimeDrag> {
  readonly drag: Drag;
  protected readonly component: Component;
  /** By all the keys so far. */
  protected shift: TimeShift = (time) => time;
  readonly #step: DragStep;

  constructor(component: Component, drag: Drag) {
    this.component = component;
    this.drag = drag;
    this.#step = new DragStep(component.getTimeAxis()?.getScale());
  }

  /** By whose intervals the arrows lead. Undefined for one of the application's own. */
  getScale(): TimeScaleName | undefined {
    return this.#step.getScale();
  }

  /** Returns whether the key means anything to it. */
  handleKey(event: ToolkitKeyboardEvent): boolean {
    const direction = this.getDirection(event.keyCode);
    if (!direction) return this.#step.handleKey(event);
    this.#stepTime(direction);
    return true;
  }

  /** Where along the time a key leads. */
  protected abstract getDirection(keyCode: number): 'next' | 'previous' | undefined;
  /** Moves what is dragged by `shift`, and brings it into view. */
  protected abstract show(): void;

  #stepTime(direction: 'next' | 'previous'): void {
    const { component, drag } = this;
    const axis = component.getTimeAxis();
    if (!axis) return;
    const { kind } = drag;
    const { start, end } = drag.getTimes();
    const scale = this.#step.getScale();
    const step: TimeShift = (time) => axis.getAdjacentDate(time, scale, direction).getTime();
    const stepped = { start: kind === 'end' ? start : step(start), end: kind === 'start' ? end : step(end) };
    const range = { start: component.getStartTime(), end: component.getEndTime() };
    if (!isStepAllowed(kind, direction, stepped, range, drag.getLeastDuration())) return;
    const before = this.shift;
    this.shift = (time) => step(before(time));
    this.show();
  }
}
