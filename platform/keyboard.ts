/** The on-screen keyboard of a phone. */
export interface Keyboard {
  /** Sets whether the whole window shrinks when the keyboard opens, or only the body of the page. */
  setResizeMode(mode: 'native' | 'body'): void;
}
