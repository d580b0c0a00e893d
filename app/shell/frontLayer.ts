import { observable } from 'kxs/kxobservable';

/** What lies over the screen. The back button closes it before it leaves the screen. */
export class FrontLayer {
  /** For what is no popup, such as the menu. Undefined while there is none. */
  readonly close = observable<(() => void) | undefined>(undefined);
  /** The way back of the screen itself, where it has to ask the user first. */
  leave: (() => void) | undefined;
  /** How many alerts and sheets are open. They hear of the back button as all popups do. */
  readonly dialogCount = observable(0);

  get isOpen(): boolean {
    return this.close.value !== undefined || this.dialogCount.value > 0;
  }
}
