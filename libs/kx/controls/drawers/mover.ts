import { Context } from '../../kernel/busy/context.ts';
import { Logger } from '../../kernel/logger.ts';

export interface DrawerSteps<Mode> {
  /** The element whose busy context is used during an animation. */
  readonly element: Element | null;
  /** `open` and `close` resolve when the animation has ended. */
  open(mode: Mode): Promise<void>;
  close(mode: Mode): Promise<void>;
}

/**
 * Opens and closes a drawer, always after the previous animation. When its mode changes, the drawer closes and opens
 * again.
 */
export class DrawerMover<Mode extends string> {
  #currentMode: Mode | undefined;
  #requestedMode: Mode | undefined;
  /** Defined during an animation. */
  #endBusyState: (() => void) | undefined;
  #isEnded = false;

  constructor(private readonly steps: DrawerSteps<Mode>) {}

  /** Sets the mode that the drawer should have. Undefined closes it. */
  setMode(mode: Mode | undefined): void {
    this.#requestedMode = mode;
    if (!this.#isEnded && !this.#endBusyState && this.#currentMode !== mode) void this.#move();
  }

  /** Call this when something else has closed the drawer. Opens it again if it should be open. */
  recover(): void {
    this.#currentMode = undefined;
    this.setMode(this.#requestedMode);
  }

  /**
   * Call this when the component leaves the page. It doesn't render anymore, so an animation that waits for a render
   * would never end.
   */
  end(): void {
    this.#isEnded = true;
    this.#endAnimation();
  }

  #endAnimation(): void {
    this.#endBusyState?.();
    this.#endBusyState = undefined;
  }

  async #move(): Promise<void> {
    this.#endBusyState = Context.getContext(this.steps.element)
      .getBusyContext()
      .addBusyState({ description: 'Animation in progress' });
    try {
      while (this.#currentMode !== this.#requestedMode) {
        const previousMode = this.#currentMode;
        this.#currentMode = previousMode ? undefined : this.#requestedMode;
        if (previousMode) await this.steps.close(previousMode);
        else if (this.#currentMode) await this.steps.open(this.#currentMode);
      }
    } catch (error) {
      Logger.error('Failed to move a drawer:\n%o', error);
    } finally {
      this.#endAnimation();
    }
  }
}
