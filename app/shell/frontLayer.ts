import { observable } from 'kxs/kxobservable';

/** What lies over the screen without being a popup, such as the menu. The back button closes it before it leaves the screen. */
export class FrontLayer {
  /** Nothing while the screen is free. */
  readonly close = observable<(() => void) | undefined>(undefined);
}
