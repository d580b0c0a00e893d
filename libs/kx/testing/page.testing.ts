import { afterEach, beforeEach } from 'vitest';
import { compileView } from '../binding/compileView.ts';
import { Context } from '../kernel/busy/context.ts';
import { HtmlUtils } from '../kernel/html.ts';

type Tags = HTMLElementTagNameMap;

/** Extracts the tag name of the first element, such as "kx-menu" from `<kx-menu disabled>`. */
type FirstTag<Markup> = Markup extends `<${infer Opening}>${string}`
  ? Opening extends `${infer Tag} ${string}`
    ? Tag
    : Opening
  : never;

type FirstElement<Markup> = FirstTag<Markup> extends keyof Tags ? Tags[FirstTag<Markup>] : HTMLElement;

const settle = (): Promise<boolean> => Context.getPageContext().getBusyContext().whenReady(5000);

/** Creates an element in the page for each test to show markup in, and cleans up afterwards. */
export function useTestPage() {
  let host: HTMLElement;
  let cleanups: (() => void)[] = [];

  beforeEach(() => {
    host = document.createElement('main');
    host.dataset.kxBindingProvider = 'none';
    document.body.append(host);
  });

  afterEach(async () => {
    for (const cleanUp of cleanups) cleanUp();
    cleanups = [];
    host.remove();
    // Elements close their popups shortly after they have left the page.
    await settle();
  });

  return {
    get host(): HTMLElement {
      return host;
    },

    /** Waits until nothing on the page is busy. */
    settle,

    /** Waits until users have seen the last change. Earlier presses still reach the rows that were there before. */
    async look(): Promise<void> {
      await settle();
      await new Promise((resolve) => setTimeout(resolve, 350));
    },

    /**
     * Replaces the content with markup, in which bindings have no effect. Returns its first element, typed by its tag.
     */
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

    /** Shows a view that is bound to the data until the test ends. */
    async bind(view: string, data: object): Promise<void> {
      delete host.dataset.kxBindingProvider;
      const copy = compileView(HtmlUtils.stringToNodeArray(view)).copy();
      cleanups.push(copy.bind({ $data: data }));
      host.append(copy.content);
      await settle();
    },

    /** Returns the element at index `at` of those that match the selector. Typed if the selector is a tag name. */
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
  if (!element) throw new Error(`No element at index ${at} matches ${selector}.`);
  return element;
}
