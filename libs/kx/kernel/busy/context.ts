import { BusyContext } from './busyContext.ts';
import { contextAttribute } from './scopeName.ts';

/**
 * Part of a page that has its own busy context: the whole page, or an element with "data-kx-context" and its content.
 */
export class Context {
  static readonly #page = new Context();
  static readonly #hosts = new WeakMap<Element, Context>();

  readonly #busyContext: BusyContext;

  private constructor(host?: Element) {
    this.#busyContext = host
      ? new BusyContext({ host, enclosing: () => Context.getContext(host.parentNode).getBusyContext() })
      : new BusyContext();
  }

  /**
   * Returns the context that a node belongs to: that of the nearest element with "data-kx-context", or that of the
   * page.
   */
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
