import type { CrmServer } from 'crm-server';
import { SimulatedPhone } from 'platform/simulated';
import { offline, type Runtime, requestTimeout, settlingTime, startCore } from 'vkcore';
import { signIn } from '../signIn.ts';

export type Outcome<T> =
  | { readonly kind: 'done'; readonly value: T }
  | { readonly kind: 'failed'; readonly error: unknown }
  /** Nobody on the phone ever hears how it went. */
  | { readonly kind: 'killed' };

/** The server is never slower than this, in milliseconds. */
export const longestDelay = 20;

/** The salesperson's phone, which is started again whenever it died. */
export class TrialPhone {
  readonly #phone = new SimulatedPhone({ locale: 'de-AT' });
  #start: Promise<void> = Promise.resolve();
  #killed: Promise<void> = Promise.resolve();
  #hasEnded = false;
  #runtime: Runtime | undefined;

  constructor(server: CrmServer) {
    this.#phone.http.lead('https://crm.test', server.url);
  }

  get isOnline(): boolean {
    return this.#phone.network.state.online;
  }

  /** Begins the app's next run. One that just begins is let do so first: two would go on ending each other. */
  start(): Promise<void> {
    this.#start = this.#start.then(() => this.#begin());
    return this.#start;
  }

  async #begin(): Promise<void> {
    const platform = await this.#phone.start();
    this.#killed = this.#phone.killed;
    const runtime = startCore(platform);
    this.#runtime = runtime;
    runtime.fill(requestTimeout, 2000);
    runtime.fill(settlingTime, 2 * longestDelay);
    const isAlive = await Promise.race([signIn(), this.#killed]);
    if (!isAlive) await this.#begin();
  }

  /** Nobody starts it again. */
  end(): void {
    this.#hasEnded = true;
    this.#phone.kill();
    this.#runtime?.end();
  }

  /** The app notices when it signs in. */
  goOnline(): void {
    this.#phone.network.goOnline();
  }

  goOffline(): void {
    this.#phone.network.goOffline();
  }

  async signIn(): Promise<void> {
    await this.attempt(signIn);
  }

  /** At once, or at a later statement of the database. */
  kill(atStatement?: number): void {
    this.#phone.kill(atStatement);
  }

  /** Does something in the app. When the phone dies over it, it is started again. */
  async attempt<T>(work: () => Promise<T>): Promise<Outcome<T>> {
    let start: Promise<void>;
    do {
      start = this.#start;
      await start;
    } while (start !== this.#start);
    const outcome = await Promise.race<Outcome<T>>([
      this.#killed.then(() => ({ kind: 'killed' })),
      work().then(
        (value) => ({ kind: 'done', value }),
        (error: unknown) => ({ kind: 'failed', error }),
      ),
    ]);
    // Others may have met the same death.
    if (outcome.kind === 'killed' && !this.#hasEnded) await (start === this.#start ? this.start() : this.#start);
    return outcome;
  }

  /** Sends what waits, as the app does after each fetch and save. */
  async sync(): Promise<void> {
    await this.attempt(() => offline.PendingTransactionProcessor.getInstance().process());
  }
}
