import { Deferred } from '../deferred.ts';
import { deliverBindingUpdates } from '../hooks.ts';
import { Logger } from '../logger.ts';
import { applicationBootstrap, type Bootstrap } from './bootstrap.ts';
import { nameScope } from './scopeName.ts';

/** Describes the work in messages. A function if the text can change, or is expensive to create. */
export type BusyDescription = string | (() => string);

/** Work that hasn't ended yet. */
export class BusyState {
  forcefullyResolved = false;

  constructor(readonly description: BusyDescription) {}

  toString(): string {
    return typeof this.description === 'function' ? this.description() : this.description;
  }
}

export class BusyTimeoutError extends Error {
  constructor(
    message: string,
    readonly busyStates: readonly BusyState[],
  ) {
    super(message);
    this.name = 'BusyTimeoutError';
  }
}

/** Part of a page that a busy context belongs to. */
export interface BusyScope {
  readonly host: Element;
  /** Returns the enclosing busy context, which stays busy as long as this one. */
  enclosing(): BusyContext;
}

const bootstrapHint =
  'while the application is loading. Busy state enabled by setting the "window.kx_whenReady = true;" global ' +
  'variable. Application bootstrap busy state is released by calling ' +
  '"kx.Context.getPageContext().getBusyContext().applicationBootstrapComplete();".';

/** Tracks the pending work in one part of a page, and reports when all of it has ended. */
export class BusyContext {
  static #defaultTimeout: number | undefined;

  readonly #states = new Set<BusyState>();
  readonly #timers = new Set<ReturnType<typeof setTimeout>>();
  /** Shared by all callers of `whenReady`, from the first call until the work ends. */
  #whenIdle: Deferred<true> | undefined;
  #evaluationPending = false;
  #releaseEnclosing: (() => void) | undefined;
  #scopeName: string | undefined;

  /** Without a scope, the context belongs to the whole page. */
  constructor(
    private readonly scope?: BusyScope,
    private readonly bootstrap: Bootstrap = applicationBootstrap,
  ) {}

  /** Timeout for calls of `whenReady` without their own, in milliseconds. */
  static getDefaultTimeout(): number | undefined {
    return BusyContext.#defaultTimeout;
  }

  static setDefaultTimeout(timeout: number | undefined): void {
    BusyContext.#defaultTimeout = timeout;
  }

  /** Registers some work. Returns a function to call when the work has ended. A second call throws. */
  addBusyState(options: { readonly description: BusyDescription }): () => void {
    const state = new BusyState(options.description);
    this.#states.add(state);
    this.#releaseEnclosing ??= this.scope?.enclosing().addBusyState({
      description: () => `${this.#name} is waiting for: ${[...this.#states].join(', ')}`,
    });
    return () => this.#remove(state);
  }

  isReady(): boolean {
    return this.#states.size === 0;
  }

  /**
   * Resolves when all work has ended and the application has started. Rejects after `timeout` milliseconds, with a
   * message that lists the remaining work. When one call with a timeout ends, the timeouts of all other calls are
   * canceled.
   */
  whenReady(timeout = BusyContext.#defaultTimeout): Promise<true> {
    Logger.log("BusyContext.whenReady: start, scope='%s', timeout=%d", this.#name, timeout);
    const master = this.#getWhenIdle();
    const ready = this.#waitFor(master.promise);
    const result = timeout === undefined ? ready : this.#rejectAfterTimeout(ready, timeout);
    Logger.log("BusyContext.whenReady: end scope='%s'", this.#name);
    return result;
  }

  /** Ends all work. The owners of the work may still report its end later. */
  clear(): void {
    Logger.log("BusyContext.clear: start scope='%s'", this.#name);
    for (const state of [...this.#states]) {
      try {
        this.#remove(state);
      } catch (error) {
        Logger.log('BusyContext.clear: %o', error);
      }
      state.forcefullyResolved = true;
    }
    Logger.log("BusyContext.clear: end scope='%s'", this.#name);
  }

  /**
   * Reports that the application has started. For applications that set `kx_whenReady`. Only works on the page's
   * context.
   */
  applicationBootstrapComplete(): void {
    if (!this.scope) this.bootstrap.complete();
  }

  get #name(): string {
    this.#scopeName ??= nameScope(this.scope?.host);
    return this.#scopeName;
  }

  #getWhenIdle(): Deferred<true> {
    if (!this.#whenIdle) {
      this.#whenIdle = new Deferred<true>();
      // Prevents an unhandled rejection if callers start to listen only after an error. They still receive the error.
      this.#whenIdle.promise.catch(() => {});
    }
    return this.#whenIdle;
  }

  async #waitFor(master: Promise<true>): Promise<true> {
    await Promise.all([nextTick(), this.bootstrap.whenReady()]);
    Logger.log('BusyContext.whenReady: bootstrap mediator ready scope=%s', this.#name);
    this.#deliverUpdates();
    if (this.#states.size === 0 && !this.#evaluationPending) {
      Logger.log('BusyContext.whenReady: resolved no busy states scope=%s', this.#name);
      this.#settleWhenIdle((waiting) => waiting.resolve(true));
    }
    Logger.log('BusyContext.whenReady: busy states returning master scope=%s', this.#name);
    return master;
  }

  async #rejectAfterTimeout(ready: Promise<true>, timeout: number): Promise<true> {
    const expired = new Promise<void>((resolve) => {
      this.#timers.add(setTimeout(resolve, timeout));
    }).then((): never => {
      throw this.#makeTimeoutError(timeout);
    });
    try {
      return await Promise.race([ready, expired]);
    } finally {
      for (const timer of this.#timers) clearTimeout(timer);
      this.#timers.clear();
    }
  }

  #makeTimeoutError(timeout: number): BusyTimeoutError {
    this.#logStates();
    const states = [...this.#states];
    const reason = this.bootstrap.isReady() ? `with the following busy states: ${states.join(', ')}` : bootstrapHint;
    const message = `whenReady timeout of ${timeout}ms expired ${reason}`;
    Logger.log("BusyContext.whenReady: rejected scope='%s'\n%s", this.#name, message);
    return new BusyTimeoutError(message, states);
  }

  #remove(state: BusyState): void {
    Logger.log("BusyContext._removeBusyState: start scope='%s'", this.#name);
    if (state.forcefullyResolved) {
      Logger.log(() => `Busy state has been forcefully resolved via clear:\n${state}`);
      return;
    }
    if (!this.#states.delete(state)) throw new Error(`Busy state has already been resolved:\n${state}`);
    Logger.log(() => `BusyContext._removeBusyState: resolving busy state:\n${state}`);
    if (this.#states.size === 0 && !this.#evaluationPending) {
      this.#evaluationPending = true;
      setTimeout(() => this.#evaluate());
    }
    Logger.log("BusyContext._removeBusyState: end scope='%s'", this.#name);
  }

  #evaluate(): void {
    Logger.log("BusyContext._evalBusyness: begin scope='%s'", this.#name);
    try {
      this.#deliverUpdates();
      this.#evaluationPending = false;
      if (this.#states.size === 0) {
        Logger.log('BusyContext._evalBusyness: resolving whenReady promises');
        this.#settleWhenIdle((waiting) => waiting.resolve(true));
      } else {
        this.#logStates();
      }
    } catch (error) {
      this.#evaluationPending = false;
      this.#settleWhenIdle((waiting) => waiting.reject(error));
    }
    if (this.#states.size === 0) {
      this.#releaseEnclosing?.();
      this.#releaseEnclosing = undefined;
    }
    Logger.log("BusyContext._evalBusyness: end scope='%s'", this.#name);
  }

  #deliverUpdates(): void {
    try {
      deliverBindingUpdates.current();
    } catch (error) {
      Logger.error('Fatal exception delivering binding updates: %o', error);
      throw error;
    }
  }

  #settleWhenIdle(settle: (waiting: Deferred<true>) => void): void {
    const waiting = this.#whenIdle;
    this.#whenIdle = undefined;
    if (waiting) settle(waiting);
  }

  #logStates(): void {
    Logger.log(() => `BusyContext: busy states: ${[...this.#states].join(', ')}`);
  }
}

function nextTick(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
