import type { MergedSettings } from '../../sdk/settings.ts';
import type { MessageComponent } from '../messages/messageComponent.ts';

export type Answer = Pick<
  MessageComponent,
  'disableActions' | 'enableActions' | 'disablePostbacks' | 'enablePostbacks'
>;

/** Decides for how long the user can press the buttons of the assistant's messages. */
export class PastActions {
  /** Those whose buttons can still be pressed while there is a connection. */
  readonly #current = new Set<Answer>();
  #isConnected = false;

  constructor(private readonly disabled: MergedSettings['disablePastActions']) {}

  add(answer: Answer, { isRestored }: { readonly isRestored: boolean }): void {
    if (isRestored && this.disabled !== 'none') {
      this.#outdate(answer);
      return;
    }
    this.#current.add(answer);
    if (!this.#isConnected) answer.disablePostbacks();
  }

  /** Call it when the user has said something new. */
  outdate(): void {
    if (this.disabled === 'none') return;
    for (const answer of this.#current) this.#outdate(answer);
    this.#current.clear();
  }

  /** Call it when the user has pressed one of the answer's buttons. */
  use(answer: Answer): void {
    if (this.disabled !== 'none') answer.disableActions();
  }

  /** Call it when what the user pressed came to nothing, so that they can press again. */
  restore(answer: Answer): void {
    answer.enableActions();
    this.add(answer, { isRestored: false });
  }

  setConnected(isConnected: boolean): void {
    this.#isConnected = isConnected;
    for (const answer of this.#current) {
      if (isConnected) answer.enablePostbacks();
      else answer.disablePostbacks();
    }
  }

  clear(): void {
    this.#current.clear();
  }

  #outdate(answer: Answer): void {
    if (this.disabled === 'postback') answer.disablePostbacks();
    else answer.disableActions();
  }
}
