import { BusyContext } from './busyContext.ts';
import { contextAttribute } from './scopeName.ts';

/** A part of the page whose pending work can be waited for: the page, or what an element with "data-kx-context" holds. */
export class Context {
  static readonly #page = new Context();
  static readonly #hosts = new WeakMap<Element, Context>();

  readonly #busyContext: BusyContext;

  private constructor(host?: Element) {
    this.#busyContext = host
      ? new BusyContext({ host, enclosing: () => Context.getContext(host.parentNode).getBusyContext() })
      : new BusyContext();
  }

  /** The context of the nearest element, from this node upwards, that has one. */
  static getContext(node: Node | null): Context {
    const element = node instanceof Element ? node : node?.parentElement;
    const host = element?.closest(`[${contextAttribute}]`);
    if (!host) return Context.#page;
    let context = Context.#hosts.get(host);
    if (!context) {
      context = new Context(host);
      Context.#hosts.set(host, context);
    }
    return context;
  }

  static getPageContext(): Context {
    return Context.#page;
  }

  getBusyContext(): BusyContext {
    return this.#busyContext;
  }
}
