import { ToolkitKeyboardEvent } from '../../plx/input/keyboardEvent.ts';
import { isValidScaleName, type TimeScale, type TimeScaleName, VALID_SCALES } from '../scales.ts';

/** How far an arrow drags an item: by an interval of a scale. Page up and page down choose a longer and a shorter one. */
export class DragStep {
  #index: number;

  constructor(scale: TimeScale | undefined) {
    this.#index = VALID_SCALES.indexOf(isValidScaleName(scale) ? scale : 'days');
  }

  getScale(): TimeScaleName {
    return VALID_SCALES[this.#index] ?? 'days';
  }

  /** Returns whether the key means anything to it. */
  handleKey({ keyCode }: ToolkitKeyboardEvent): boolean {
    const isLonger = keyCode === ToolkitKeyboardEvent.PAGE_UP;
    if (!isLonger && keyCode !== ToolkitKeyboardEvent.PAGE_DOWN) return false;
    this.#index = Math.max(0, Math.min(VALID_SCALES.length - 1, this.#index + (isLonger ? 1 : -1)));
    return true;
  }
}
