import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { isValidScaleName, type TimeScale, type TimeScaleName, VALID_SCALES } from '../scales.ts';

/** How far an arrow drags an item: by an interval of a scale. Page up and page down choose a longer and a shorter one. */
export class DragStep {
  #index: number;

  constructor(scale: TimeScale | undefined) {
    this.#index = isValidScaleName(scale) ? VALID_SCALES.indexOf(scale) : -1;
  }

  /** Undefined for the scale of the axis, where that is one of the application's own. */
  getScale(): TimeScaleName | undefined {
    return VALID_SCALES[this.#index];
  }

  /** Returns whether the key means anything to it. */
  handleKey({ keyCode }: Pick<ToolkitKeyboardEvent, 'keyCode'>): boolean {
    const isLonger = keyCode === ToolkitKeyboardEvent.PAGE_UP;
    if (!isLonger && keyCode !== ToolkitKeyboardEvent.PAGE_DOWN) return false;
    this.#index = Math.max(0, Math.min(VALID_SCALES.length - 1, this.#index + (isLonger ? 1 : -1)));
    return true;
  }
}
