import type { MergedSettings } from '../../sdk/settings.ts';
import type { MessageComponent } from '../messages/messageComponent.ts';

export type Answer = Pick<
  MessageComponent,
  'disableActions' | 'enableActions' | 'disablePostbacks' | 'enablePostbacks'
>;

/** Enables and disables the buttons of the assistant's messages. */
export class PastActions {
  /** Answers whose buttons are enabled while there is a connection. */
  readonly #current = new Set<Answer>();
  #isConnected = false;

  constructor(private readonly disabledButtons: MergedSettings['disablePastActions']) {}

  add(answer: Answer, { isRestored }: { readonly isRestored: boolean }): void {
    if (isRestored && this.disabledButtons !== 'none') {
      this.#disableOutdated(answer);
      return;
    }
    this.#current.add(answer);
    if (!this.#isConnected) answer.disablePostbacks();
  }

  /** Call this when the user has sent a new message. */
  markAllOutdated(): void {
    if (this.disabledButtons === 'none') return;
    for (const answer of this.#current) this.#disableOutdated(answer);
    this.#current.clear();
  }

  /** Call this when the user has pressed one of the answer's buttons. */
  markPressed(answer: Answer): void {
    if (this.disabledButtons !== 'none') answer.disableActions();
  }

  /** Call this when the action of a pressed button has failed, so that the user can press it again. */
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

  #disableOutdated(answer: Answer): void {
    if (this.disabledButtons === 'postback') answer.disablePostbacks();
    else answer.disableActions();
  }
}
