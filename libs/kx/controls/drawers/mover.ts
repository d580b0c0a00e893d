import { Context } from '../../kernel/busy/context.ts';
import { Logger } from '../../kernel/logger.ts';

export interface DrawerSteps<Mode> {
  /** The element whose busy context is used during a movement. */
  readonly element: Element | null;
  /** `open` and `close` resolve when the movement has ended. */
  open(mode: Mode): Promise<void>;
  close(mode: Mode): Promise<void>;
}

/**
 * Opens and closes a drawer, one movement after the other. A drawer that should close while it's opening closes
 * afterwards. When its mode changes, it closes and opens again.
 */
export class DrawerMover<Mode extends string> {
  #currentMode: Mode | undefined;
  #requestedMode: Mode | undefined;
  /** Defined during a movement. */
  #endBusyState: (() => void) | undefined;
  #isEnded = false;

  constructor(private readonly steps: DrawerSteps<Mode>) {}

  /** Sets the mode that the drawer should have. Undefined closes it. */
  setMode(mode: Mode | undefined): void {
    this.#requestedMode = mode;
    if (!this.#isEnded && !this.#endBusyState && this.#currentMode !== mode) void this.#move();
  }

  /** Call this when something else has closed the drawer. It opens again if it should still be open. */
  recover(): void {
    this.#currentMode = undefined;
    this.setMode(this.#requestedMode);
  }

  /**
   * Call this when the component leaves the page. It doesn't render anymore, so a movement that waits for a render
   * would never end.
   */
  end(): void {
    this.#isEnded = true;
    this.#endMovement();
  }

  #endMovement(): void {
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
      this.#endMovement();
    }
  }
}
