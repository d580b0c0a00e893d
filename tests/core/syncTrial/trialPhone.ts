import { SimulatedPhone } from 'platform/simulated';
import { offline, passTime, type Runtime, settlingTime, startCore, util } from 'vkcore';
import { asKim } from '../secondUser.ts';
import { signIn } from '../signIn.ts';
import type { Line } from './line.ts';

export type Outcome<T> =
  | { readonly kind: 'done'; readonly value: T }
  | { readonly kind: 'failed'; readonly error: unknown }
  /** Nobody on the phone ever hears how it went. */
  | { readonly kind: 'killed' };

/** A pause that never runs out by the machine's clock: it lasts until the server has done what it was asked. */
const untilSettled = Number.POSITIVE_INFINITY;

/** The app shows at once what the device has. */
const asInApp = { startsFromDevice: true };

/** The salesperson's phone, which is started again whenever it died. */
export class TrialPhone {
  readonly #phone = new SimulatedPhone({ locale: 'de-AT' });
  #start: Promise<void> = Promise.resolve();
  #killed: Promise<void> = Promise.resolve();
  #hasEnded = false;
  #runtime: Runtime | undefined;

  constructor(private readonly line: Line) {
    this.#phone.http.answer((request) => line.send(request));
  }

  get isOnline(): boolean {
    return this.#phone.network.state.online;
  }

  get room(): SimulatedPhone['room'] {
    return this.#phone.room;
  }

  /** Begins the app's next run. One that just begins is let do so first: two would go on ending each other. */
  start(): Promise<void> {
    this.#start = this.#start.then(() => this.#begin());
    return this.#start;
  }

  async #begin(): Promise<void> {
    await this.#die();
    if (this.#hasEnded) return;
    const platform = await this.#phone.start();
    this.#killed = this.#phone.killed;
    const runtime = startCore(platform);
    this.#runtime = runtime;
    runtime.fill(settlingTime, untilSettled);
    runtime.fill(passTime, (time) => (time === untilSettled ? this.line.settle() : this.line.turn()));
    const isAlive = await Promise.race([signIn(asInApp), this.#killed]);
    if (!isAlive) await this.#begin();
  }

  /** Runs share this process. Code of the old one that is still under way has to come to its stop, or it goes on in the next. */
  async #die(): Promise<void> {
    this.#phone.kill();
    await this.line.turn();
  }

  /** Nobody starts it again: the next day belongs to another phone. */
  async end(): Promise<void> {
    this.#hasEnded = true;
    await this.#die();
    await this.#start;
    this.#runtime?.end();
    await this.line.settle();
  }

  goOnline(): void {
    this.#phone.network.goOnline();
  }

  goOffline(): void {
    this.#phone.network.goOffline();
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

  /** Lets the app go on until it has what is looked for. */
  async waitFor<T>(find: () => T | undefined): Promise<T> {
    for (;;) {
      const found = find();
      if (found !== undefined) return found;
      await this.line.turn();
    }
  }

  /** A colleague signs in, and gives the phone back. A full one could not put away what is not theirs. */
  async lend(): Promise<void> {
    this.room.makeRoom();
    const outcome = await this.attempt(async () => {
      await signIn({ ...asKim, ...asInApp });
      await signIn(asInApp);
    });
    if (outcome.kind === 'failed') await this.start();
    // Without the server, the colleague's phone would stay closed to its owner.
    while (this.isOnline && util.Utility.isOffline()) await this.start();
  }

  /** Sends what waits, as the app does after each fetch and save. */
  async sync(): Promise<void> {
    await this.attempt(() => offline.PendingTransactionProcessor.getInstance().process());
  }
}
