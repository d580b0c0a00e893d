/** The keyboard on the screen of a phone. */
export interface Keyboard {
  /** What gets smaller when it comes up: the whole window, or only the body of the page in it. */
  setResizeMode(mode: 'native' | 'body'): void;
}
