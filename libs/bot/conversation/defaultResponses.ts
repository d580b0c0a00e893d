/*
 * Schedules the client's own responses after a message: a greeting first, then repeated wait
 * messages, and finally a sorry message. `start` begins anew each time, and `stop` cancels
 * whatever is pending.
 */
import { Timers } from '../core/timers.ts';
import type { MergedSettings } from '../sdk/settings.ts';

export type DefaultResponse = 'defaultGreetingMessage' | 'defaultWaitMessage' | 'defaultSorryMessage';

type Times = Pick<MergedSettings, 'defaultGreetingTimeout' | 'defaultWaitMessageInterval' | 'typingIndicatorTimeout'>;

/** Automatic responses of the client while the assistant is slow to answer. */
export class DefaultResponses {
  readonly #timers = new Timers<'greeting' | 'wait' | 'lastWait' | 'sorry'>();

  constructor(
    private readonly seconds: Times,
    private readonly respond: (response: DefaultResponse) => void,
  ) {}

  start(): void {
    this.stop();
    const { defaultGreetingTimeout, typingIndicatorTimeout } = this.seconds;
    this.#timers.start('greeting', defaultGreetingTimeout * 1000, () => {
      this.#startWaitMessages();
      // Counted from the greeting, like the sorry message. With an interval of 10 and a timeout of
      // 30 seconds, wait messages come after 10 and 20 seconds, and the one due at 30 gives way to
      // the sorry message.
      this.#timers.start('lastWait', (typingIndicatorTimeout - 1) * 1000, () => this.#timers.stop('wait'));
      this.#timers.start('sorry', typingIndicatorTimeout * 1000, () => this.respond('defaultSorryMessage'));
      this.respond('defaultGreetingMessage');
    });
  }

  stop(): void {
    this.#timers.stopAll();
  }

  #startWaitMessages(): void {
    this.#timers.start('wait', this.seconds.defaultWaitMessageInterval * 1000, () => {
      this.#startWaitMessages();
      this.respond('defaultWaitMessage');
    });
  }
}
