import { Context } from '../../kernel/busy/context.ts';
import { Logger } from '../../kernel/logger.ts';

export interface DrawerSteps<Mode> {
  /** Where it is busy while it moves. */
  readonly element: Element | null;
  /** Settle when the drawer is there, or gone. */
  open(mode: Mode): Promise<void>;
  close(mode: Mode): Promise<void>;
}

/**
 * Brings a drawer to where it is wanted, one movement after the other: one that is closed while it opens closes
 * afterwards, and one that gets another mode closes and opens again.
 */
export class DrawerMover<Mode extends string> {
  #shown: Mode | undefined;
  #wanted: Mode | undefined;
  /** There while it moves. */
  #endBusyState: (() => void) | undefined;
  #isEnded = false;

  constructor(private readonly steps: DrawerSteps<Mode>) {}

  /** Without a mode, the drawer is wanted closed. */
  follow(wanted: Mode | undefined): void {
    this.#wanted = wanted;
    if (!this.#isEnded && !this.#endBusyState && this.#shown !== wanted) void this.#move();
  }

  /** For a drawer that others have closed. It opens again while it is still wanted. */
  recover(): void {
    this.#shown = undefined;
    this.follow(this.#wanted);
  }

  /** For a component that leaves the page. It renders no more, so a movement that waits for that would never end. */
  end(): void {
    this.#isEnded = true;
    this.#release();
  }

  #release(): void {
    this.#endBusyState?.();
    this.#endBusyState = undefined;
  }

  async #move(): Promise<void> {
    this.#endBusyState = Context.getContext(this.steps.element)
      .getBusyContext()
      .addBusyState({ description: 'Animation in progress' });
    try {
      while (this.#shown !== this.#wanted) {
        const before = this.#shown;
        this.#shown = before ? undefined : this.#wanted;
        if (before) await this.steps.close(before);
        else if (this.#shown) await this.steps.open(this.#shown);
      }
    } catch (error) {
      Logger.error('A drawer could not move:\n%o', error);
    } finally {
      this.#release();
    }
  }
}
