import type { Platform } from 'platform';
import type { Hook } from './hook.ts';

/** A class that each runtime instantiates once, on first use. Its constructor gets the runtime. */
export type Service<T> = new (runtime: Runtime) => T;

/**
 * One run of the app, from start to end. It holds all state of the core and the app. Modules keep none, so a restart
 * begins with a clean state, and a test can run the app twice on the same storage.
 */
export class Runtime {
  static #current: Runtime | undefined;

  readonly #services = new Map<unknown, unknown>();
  readonly #servicesOfUser = new Set<unknown>();
  readonly #hooks = new Map<unknown, unknown>();
  readonly #end = new AbortController();

  constructor(readonly platform: Platform) {}

  static get current(): Runtime {
    if (!Runtime.#current) throw new Error('No runtime was started');
    return Runtime.#current;
  }

  /** Makes this runtime the current one, and ends the previous one. */
  start(): this {
    if (Runtime.#current !== this) Runtime.#current?.end();
    Runtime.#current = this;
    return this;
  }

  /** Returns this runtime's instance of a service. Creates it on first use. */
  get<T>(service: Service<T>): T {
    let instance = this.#services.get(service) as T | undefined;
    if (instance === undefined) {
      instance = new service(this);
      this.#services.set(service, instance);
    }
    return instance;
  }

  /** Like `get`, for a service that stores what the server returned for one user. `forgetUser` removes the instance. */
  getOfUser<T>(service: Service<T>): T {
    this.#servicesOfUser.add(service);
    return this.get(service);
  }

  forgetUser(): void {
    for (const service of this.#servicesOfUser) this.#services.delete(service);
  }

  /** Replaces the instance of a service, for example by one with more features. */
  set<T>(service: Service<T>, instance: T): void {
    this.#services.set(service, instance);
  }

  /** Sets the value that a hook has in this runtime. */
  provide<T>(hook: Hook<T>, value: T): void {
    this.#hooks.set(hook, value);
  }

  /** Returns the value of a hook in this runtime, or its fallback. */
  read<T>(hook: Hook<T>): T {
    return this.#hooks.has(hook) ? (this.#hooks.get(hook) as T) : hook.fallback;
  }

  /** Aborted when the runtime ends. Services must stop their timers, listeners and loops then. */
  get ended(): AbortSignal {
    return this.#end.signal;
  }

  end(): void {
    if (Runtime.#current === this) Runtime.#current = undefined;
    this.#end.abort();
    this.#services.clear();
  }
}
