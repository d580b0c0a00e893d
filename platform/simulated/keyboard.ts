import type { Keyboard } from '../keyboard.ts';

/** The keyboard on the screen, as the app last set it. */
export class SimulatedKeyboard implements Keyboard {
  resizeMode: 'native' | 'body' = 'body';

  setResizeMode(mode: 'native' | 'body'): void {
    this.resizeMode = mode;
  }
}
