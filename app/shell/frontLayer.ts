import { observable } from 'kxs/kxobservable';

/** Layer in front of the screen. The back button closes it before it leaves the screen. */
export class FrontLayer {
  /** Closes a layer that isn't a popup, such as the menu. Undefined while none is open. */
  readonly close = observable<(() => void) | undefined>(undefined);
  /** Leaves the screen. Only set by screens that have to ask the user first. */
  leave: (() => void) | undefined;
  /** Number of open alerts and sheets. They handle the back button themselves, like all popups. */
  readonly dialogCount = observable(0);

  get isOpen(): boolean {
    return this.close.value !== undefined || this.dialogCount.value > 0;
  }
}
