import type { Platform } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import {
  offline,
  passTime,
  type Runtime,
  settlingTime,
  startCore,
  untilReplayTimeout,
  untilWriteTimeout,
  util,
} from 'vkcore';
import { asKim } from '../secondUser.ts';
import { signIn } from '../signIn.ts';
import type { TrialConnection } from './trialConnection.ts';

export type Outcome<T> =
  | { readonly kind: 'done'; readonly value: T }
  | { readonly kind: 'failed'; readonly error: unknown }
  /** The phone died, so the outcome is unknown there. */
  | { readonly kind: 'killed' };

/** Stands for a pause until the server has processed all requests, however long that takes. */
const untilSettled = Number.POSITIVE_INFINITY;

/** Starts with the data on the device, like the app. */
const asInApp = { startsFromDevice: true };

/** The salesperson's phone, which restarts whenever it dies. */
export class TrialPhone {
  readonly #phone = new SimulatedPhone({ locale: 'de-AT' });
  #start: Promise<void> = Promise.resolve();
  #killed: Promise<void> = Promise.resolve();
  #hasEnded = false;
  #platform: Platform | undefined;
  #runtime: Runtime | undefined;

  constructor(private readonly connection: TrialConnection) {
    this.#phone.http.answer((request) => connection.send(request));
  }

  get isOnline(): boolean {
    return this.#phone.network.state.online;
  }

  get room(): SimulatedPhone['room'] {
    return this.#phone.room;
  }

  /** Restarts the app. Waits for a start in progress first, because two starts would keep ending each other. */
  start(): Promise<void> {
    this.#start = this.#start.then(() => this.#begin());
    return this.#start;
  }

  async #begin(): Promise<void> {
    await this.#die();
    if (this.#hasEnded) return;
    const platform = await this.#phone.start();
    this.#platform = platform;
    this.#killed = this.#phone.killed;
    const runtime = startCore(platform);
    this.#runtime = runtime;
    runtime.provide(settlingTime, untilSettled);
    runtime.provide(passTime, (time) =>
      time === untilSettled ? this.connection.settle() : this.connection.waitForTurn(),
    );
    runtime.provide(untilWriteTimeout, (done) => this.connection.untilTimeout(done));
    runtime.provide(untilReplayTimeout, (_, done) => this.connection.untilTimeout(done));
    const isAlive = await Promise.race([signIn(asInApp), this.#killed]);
    if (!isAlive) await this.#begin();
  }

  /** All runs share this process. Pending code of the old run must stop first, or it would continue in the next one. */
  async #die(): Promise<void> {
    this.#phone.kill();
    if (this.#platform) {
      // Pending code of the old run gets this runtime, whose platform never answers. Otherwise it would get the next one.
      this.#runtime = startCore(this.#platform);
      this.#runtime.provide(passTime, () => new Promise(() => {}));
    }
    await this.connection.waitForTurn();
  }

  /** Ends the phone for good. The next trial uses another one. */
  async end(): Promise<void> {
    this.#hasEnded = true;
    await this.#die();
    await this.#start;
    await this.connection.settle();
    this.#runtime?.end();
  }

  goOnline(): void {
    this.#phone.network.goOnline();
  }

  goOffline(): void {
    this.#phone.network.goOffline();
  }

  /** Ends the app at once, or at a later database statement. */
  kill(atStatement?: number): void {
    this.#phone.kill(atStatement);
  }

  /** Does something in the app. If the phone dies in the meantime, it is restarted. */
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
    // Another call may already have restarted the phone.
    if (outcome.kind === 'killed' && !this.#hasEnded) await (start === this.#start ? this.start() : this.#start);
    return outcome;
  }

  /** Lets the app continue until `find` returns a value. */
  async waitFor<T>(find: () => T | undefined): Promise<T> {
    for (;;) {
      const found = find();
      if (found !== undefined) return found;
      await this.connection.waitForTurn();
    }
  }

  /**
   * Lets a colleague sign in, and then the owner again. A full phone couldn't store the owner's pending writes in
   * between.
   */
  async signInColleague(): Promise<void> {
    this.room.makeRoom();
    const outcome = await this.attempt(async () => {
      await signIn({ ...asKim, ...asInApp });
      await signIn(asInApp);
    });
    if (outcome.kind === 'failed') await this.start();
    // If the app started without the server, the phone would stay locked for its owner.
    while (this.isOnline && util.Utility.isOffline()) await this.start();
  }

  /** Sends pending writes, as the app does after each fetch and save. */
  async sync(): Promise<void> {
    await this.attempt(() => offline.PendingTransactionProcessor.getInstance().process());
  }
}
