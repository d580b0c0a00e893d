import type { Keyboard } from '../keyboard.ts';

/** The on-screen keyboard. Tests can read the mode that the app has set. */
export class SimulatedKeyboard implements Keyboard {
  resizeMode: 'native' | 'body' = 'body';

  setResizeMode(mode: 'native' | 'body'): void {
    this.resizeMode = mode;
  }
}
