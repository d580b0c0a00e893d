import { createContext } from 'preact';

export interface LayerContextValue {
  /** The element for popups of the components inside. Absent where nobody offers one. */
  readonly getHost?: () => Element;
}

export const LayerContext = createContext<LayerContextValue>({});
