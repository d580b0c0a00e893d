import type { Platform } from 'platform';
import type { Hook } from './hook.ts';

/** What one runtime makes once and then keeps: usually a class, whose constructor gets the runtime. */
export type Service<T> = new (runtime: Runtime) => T;

/**
 * One run of the app, from its start to its end. All state of the core and the app hangs here and nothing in a module,
 * so that a restart begins afresh and a test can run the app twice on the same storage.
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

  /** Makes this runtime the current one and ends the one before. */
  start(): this {
    if (Runtime.#current !== this) Runtime.#current?.end();
    Runtime.#current = this;
    return this;
  }

  /** The one instance of a service in this runtime, made when first asked for. */
  get<T>(service: Service<T>): T {
    let instance = this.#services.get(service) as T | undefined;
    if (instance === undefined) {
      instance = new service(this);
      this.#services.set(service, instance);
    }
    return instance;
  }

  /** As `get`, for a service that remembers what a server told one user. It lasts until `forgetUser`. */
  getOfUser<T>(service: Service<T>): T {
    this.#servicesOfUser.add(service);
    return this.get(service);
  }

  forgetUser(): void {
    for (const service of this.#servicesOfUser) this.#services.delete(service);
  }

  /** Puts another instance in a service's place, such as one with fuller abilities. */
  set<T>(service: Service<T>, instance: T): void {
    this.#services.set(service, instance);
  }

  fill<T>(hook: Hook<T>, value: T): void {
    this.#hooks.set(hook, value);
  }

  read<T>(hook: Hook<T>): T {
    return this.#hooks.has(hook) ? (this.#hooks.get(hook) as T) : hook.fallback;
  }

  /** Aborted when the runtime ends. Timers, listeners and loops of services stop with it. */
  get ended(): AbortSignal {
    return this.#end.signal;
  }

  end(): void {
    if (Runtime.#current === this) Runtime.#current = undefined;
    this.#end.abort();
    this.#services.clear();
  }
}
