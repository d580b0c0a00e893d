import { createContext } from 'preact';

export interface LayerContextValue {
  /** Returns the element for popups of the components inside. Undefined if there is none. */
  readonly getHost?: () => Element;
  /**
   * Called when a layer opens, so that the focus in it counts as being in the component. Returns a function to call when
   * the layer closes.
   */
  readonly linkLayer?: (layer: Element) => () => void;
  /**
   * Lets an open layer handle the back button of a phone, as long as it's the one that opened last. Returns a function
   * that ends this.
   */
  readonly registerBackHandler?: (leave: () => void) => () => void;
}

export const LayerContext = createContext<LayerContextValue>({});
