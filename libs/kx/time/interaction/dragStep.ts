import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { isValidScaleName, type TimeScale, type TimeScaleName, VALID_SCALES } from '../scales.ts';

/**
 * Distance by which an arrow key drags an item: one interval of a scale. Page Up selects a longer scale, Page Down a
 * shorter one.
 */
export class DragStep {
  #index: number;

  constructor(scale: TimeScale | undefined) {
    this.#index = isValidScaleName(scale) ? VALID_SCALES.indexOf(scale) : -1;
  }

  /** Undefined if the step is an interval of a custom scale. */
  getScale(): TimeScaleName | undefined {
    return VALID_SCALES[this.#index];
  }

  /** Returns whether the key changes the step. */
  handleKey({ keyCode }: Pick<ToolkitKeyboardEvent, 'keyCode'>): boolean {
    const isLonger = keyCode === ToolkitKeyboardEvent.PAGE_UP;
    if (!isLonger && keyCode !== ToolkitKeyboardEvent.PAGE_DOWN) return false;
    this.#index = Math.max(0, Math.min(VALID_SCALES.length - 1, this.#index + (isLonger ? 1 : -1)));
    return true;
  }
}
