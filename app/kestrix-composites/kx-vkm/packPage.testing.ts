import { Context } from 'kxs/kxcontext';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type model, type Runtime, services, startCore } from 'vkcore';
import { placeDialogs } from '../../start/placeDialogs.ts';
import theme from '../../theme/index.css?inline';

export const press = (name: string): Promise<void> => page.getByRole('button', { name, exact: true }).click();

/** Shows the page in the app's theme until the test ends. Only for tests whose clicks depend on sizes. */
export function applyTheme(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(theme);
  document.adoptedStyleSheets.push(sheet);
  onTestFinished(() => {
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet);
  });
}

/** Starts a core for each test of a file, and provides a page with dialogs, in which tests can show elements. */
export function useElementPage() {
  let host: HTMLElement;
  let runtime: Runtime;
  let phone: SimulatedPhone;
  let logged: model.UserAction[];

  beforeEach(async () => {
    phone = new SimulatedPhone();
    runtime = startCore(await phone.start());
    logged = [];
    const usage = services.UserActionStatisticsProvider.getInstance();
    vi.spyOn(usage, 'logUserAction').mockImplementation((action) => void logged.push(action));
    host = document.createElement('main');
    host.dataset.kxBindingProvider = 'none';
    document.body.append(host);
    placeDialogs(host);
  });

  afterEach(async () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    host.remove();
    // Elements remove their popups a little after they have left the page.
    await vi.waitUntil(() => !document.querySelector('.vkm-modal'), 10_000);
    runtime.end();
  });

  return {
    phone: () => phone,
    /** Actions in the usage log. */
    gestures: (): readonly model.UserAction[] => logged,
    async show<Tag extends keyof HTMLElementTagNameMap>(
      tag: Tag,
      properties: Partial<HTMLElementTagNameMap[Tag]> = {},
    ): Promise<HTMLElementTagNameMap[Tag]> {
      const element = Object.assign(document.createElement(tag), properties);
      host.append(element);
      await Context.getPageContext().getBusyContext().whenReady(20_000);
      return element;
    },
  };
}

/** Returns a list that collects the events with these names on the target, with their details. */
export function collectEvents(
  target: EventTarget,
  ...names: readonly string[]
): readonly (readonly [string, unknown])[] {
  const events: [string, unknown][] = [];
  for (const name of names) {
    target.addEventListener(name, (event) => event instanceof CustomEvent && events.push([name, event.detail]));
  }
  return events;
}
