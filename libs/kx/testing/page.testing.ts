import { afterEach, beforeEach } from 'vitest';
import { compileView } from '../binding/compileView.ts';
import { Context } from '../kernel/busy/context.ts';
import { HtmlUtils } from '../kernel/html.ts';

type Tags = HTMLElementTagNameMap;

/** "kx-menu" of `<kx-menu disabled>`. */
type FirstTag<Markup> = Markup extends `<${infer Opening}>${string}`
  ? Opening extends `${infer Tag} ${string}`
    ? Tag
    : Opening
  : never;

type FirstElement<Markup> = FirstTag<Markup> extends keyof Tags ? Tags[FirstTag<Markup>] : HTMLElement;

const settle = (): Promise<boolean> => Context.getPageContext().getBusyContext().whenReady(5000);

/** Provides each test of a file with a place in the page to show elements in, and cleans up after it. */
export function useTestPage() {
  let host: HTMLElement;
  let ends: (() => void)[] = [];

  beforeEach(() => {
    host = document.createElement('main');
    host.dataset.kxBindingProvider = 'none';
    document.body.append(host);
  });

  afterEach(async () => {
    for (const end of ends) end();
    ends = [];
    host.remove();
    // Elements hear a little later that they have left, and then take their popups away.
    await settle();
  });

  return {
    get host(): HTMLElement {
      return host;
    },

    /** Waits until nothing in the page is busy. */
    settle,

    /** Shows markup without bindings in place of what was there, and returns its first element, typed by its tag. */
    async show<Markup extends string>(
      markup: Markup,
      properties: Partial<FirstElement<Markup>> = {},
    ): Promise<FirstElement<Markup>> {
      host.innerHTML = markup;
      const element = find<FirstElement<Markup>>(host, ':scope > *');
      Object.assign(element, properties);
      await settle();
      return element;
    },

    /** Shows a view that is bound to these data until the test is over. */
    async bind(view: string, data: object): Promise<void> {
      delete host.dataset.kxBindingProvider;
      const copy = compileView(HtmlUtils.stringToNodeArray(view)).copy();
      ends.push(copy.bind({ $data: data }));
      host.append(copy.content);
      await settle();
    },

    /** One of the elements of the whole page that match, typed where the selector is a tag. */
    find<Selector extends string>(
      selector: Selector,
      at = 0,
    ): Selector extends keyof Tags ? Tags[Selector] : HTMLElement {
      return find(document, selector, at);
    },
  };
}

function find<Found extends Element>(root: ParentNode, selector: string, at = 0): Found {
  const element = root.querySelectorAll<Found>(selector)[at];
  if (!element) throw new Error(`There is no ${selector} at ${at}.`);
  return element;
}
