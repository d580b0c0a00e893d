import { createContext } from 'preact';

export interface LayerContextValue {
  /** The element for popups of the components inside. Absent where nobody offers one. */
  readonly getHost?: () => Element;
  /**
   * Has an open layer hear the back button of a phone in place of the page, as long as it is the last one that opened.
   * Returns a function that ends it.
   */
  readonly followBack?: (leave: () => void) => () => void;
}

export const LayerContext = createContext<LayerContextValue>({});
