import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { Logger } from 'kxs/kxlogger';
import { type ModuleAnimation, ModuleAnimations, type ModuleConfig, type ModuleViewModel } from 'kxs/kxmodule';
import { ModuleElementUtils } from 'kxs/kxmodule-element-utils';
import { observable } from 'kxs/kxobservable';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Deferred } from '../kernel/deferred.ts';

let host: HTMLElement;
let module: BridgedElement;
const steps: string[] = [];

const settle = () => Context.getPageContext().getBusyContext().whenReady(2000);

beforeEach(async () => {
  steps.length = 0;
  host = document.createElement('div');
  host.dataset.kxBindingProvider = 'none';
  host.innerHTML = '<kx-module id="main"></kx-module>';
  const { firstElementChild } = host;
  if (!(firstElementChild instanceof BridgedElement)) throw new Error('The tag is not registered');
  module = firstElementChild;
  for (const type of ['kxViewConnected', 'kxViewDisconnected', 'kxTransitionStart', 'kxTransitionEnd']) {
    module.addEventListener(type, (event) => {
      const { viewModel } = event instanceof CustomEvent ? event.detail : {};
      steps.push(`${type.slice(2)} ${viewModel?.name}`);
    });
  }
  document.body.append(host);
  await settle();
});

afterEach(() => host.remove());

/** A view model whose view shows its name, which it only has once it is connected. */
class Page implements ModuleViewModel {
  title: unknown;

  constructor(readonly name: string) {}

  connected(view?: readonly Node[]): void {
    steps.push(`${this.name} in, ${view?.length} nodes`);
    this.title = observable(this.name);
  }

  disconnected(view?: readonly Node[]): void {
    steps.push(`${this.name} out, ${view?.length} nodes`);
  }

  transitionCompleted(): void {
    steps.push(`${this.name} rests`);
  }

  dispose(): void {
    steps.push(`${this.name} ends`);
  }
}

/** What nobody handles, and so reaches whoever watches the page. */
function failureOf(act: () => void): Promise<string> {
  return new Promise((resolve) => {
    const listener = (event: PromiseRejectionEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      resolve(event.reason.message);
    };
    window.addEventListener('unhandledrejection', listener, { capture: true, once: true });
    act();
  });
}

const view = '<h1><kx-bind-text value="[[title]]"></kx-bind-text></h1>';
const page = (name: string): ModuleConfig => ({ view, viewModel: new Page(name) });

describe('a module', () => {
  it('shows a view with its view model, and ends the one before', async () => {
    module.setProperty('config', page('Home'));
    await settle();
    expect(module.innerHTML).toBe('<h1>Home</h1>');
    expect(steps.splice(0)).toEqual([
      'TransitionStart Home',
      'Home in, 1 nodes',
      'ViewConnected Home',
      'Home rests',
      'TransitionEnd Home',
    ]);
    module.setProperty('config', Promise.resolve(page('List')));
    await settle();
    expect(module.innerHTML).toBe('<h1>List</h1>');
    expect(steps).toEqual([
      'TransitionStart List',
      'Home out, 1 nodes',
      'ViewDisconnected Home',
      'Home ends',
      'List in, 1 nodes',
      'ViewConnected List',
      'List rests',
      'TransitionEnd List',
    ]);
  });

  it('never shows a late view over a newer one', async () => {
    const late = new Deferred<ModuleConfig>();
    module.setProperty('config', late.promise);
    module.setProperty('config', Promise.resolve(page('New')));
    await settle();
    late.resolve(page('Late'));
    await new Promise((resolve) => setTimeout(resolve));
    expect([module.textContent, steps.some((step) => step.includes('Late'))]).toEqual(['New', false]);
  });

  it('shows a kept view again as it was, and refuses one that has ended', async () => {
    const nodes = HtmlUtils.stringToNodeArray('<kx-bind-if test="[[title]]"><input></kx-bind-if>');
    const kept: ModuleConfig = { view: nodes, viewModel: new Page('Kept'), cleanupMode: 'none' };
    module.setProperty('config', kept);
    await settle();
    const input = module.querySelector('input');
    module.setProperty('config', page('Other'));
    await settle();
    expect([input?.isConnected, steps.includes('Kept ends')]).toEqual([false, false]);
    steps.length = 0;
    module.setProperty('config', { ...kept });
    await settle();
    expect(module.querySelector('input')).toBe(input);
    expect(steps).toContain('ViewConnected Kept');
    module.setProperty('config', page('Other'));
    await settle();
    ModuleElementUtils.releaseView(kept);
    expect(steps.at(-1)).toBe('Kept ends');
    expect(await failureOf(() => module.setProperty('config', { ...kept }))).toBe(
      "The kx-module with id 'main' cannot apply binding on a previously cleaned view.",
    );
    expect(module.textContent).toBe('Other');
  });

  it.each([
    ['a config that fails', () => Promise.reject(new Error('Offline')), 'Offline'],
    ['no view', () => ({ view: null }), "The module's View was resolved to null"],
    ['another kind of view', () => ({ view: 7 }), 'The View (7) has an unsupported type'],
  ])('keeps its view and is ready in spite of %s', async (_, makeConfig, message) => {
    module.setProperty('config', page('Home'));
    await settle();
    expect(await failureOf(() => module.setProperty('config', makeConfig()))).toBe(message);
    await settle();
    expect(module.textContent).toBe('Home');
  });

  it('ends what the old view was busy with, and a fault of the old one does not stop the new one', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const old = {
      connected: () => Context.getContext(module).getBusyContext().addBusyState({ description: 'For ever' }),
      disconnected() {
        throw new Error('Fault');
      },
    };
    module.setProperty('config', { view: 'Old', viewModel: old });
    await vi.waitFor(() => expect(module.textContent).toBe('Old'));
    module.setProperty('config', page('New'));
    await settle();
    expect([module.textContent, error.mock.calls.length]).toEqual(['New', 1]);
    error.mockRestore();
  });

  it('tells its view when it leaves the page and comes back, and ends with the view around it', async () => {
    const outer = new Page('Outer');
    module.setProperty('config', {
      view: '<kx-module config="[[inner]]"></kx-module>',
      viewModel: Object.assign(outer, { inner: page('Inner') }),
    });
    await settle();
    steps.length = 0;
    host.remove();
    document.body.append(host);
    expect(steps.splice(0)).toEqual([
      'Outer out, undefined nodes',
      'ViewDisconnected Outer',
      'Inner out, undefined nodes',
      'Outer in, undefined nodes',
      'ViewConnected Outer',
      'Inner in, undefined nodes',
    ]);
    module.setProperty('config', page('Next'));
    await settle();
    expect(steps.filter((step) => /out|ends/.test(step))).toEqual([
      'Inner out, 1 nodes',
      'Inner ends',
      'Outer out, 1 nodes',
      'Outer ends',
    ]);
  });

  it('lets an animation hold both views', async () => {
    const [oldViewParent, newViewParent] = [document.createElement('aside'), document.createElement('section')];
    host.append(oldViewParent, newViewParent);
    const seen: unknown[] = [];
    const animation: ModuleAnimation = {
      prepareAnimation: () => ({ oldViewParent, newViewParent }),
      async animate({ isInitial }) {
        seen.push([isInitial, oldViewParent.textContent, newViewParent.textContent, module.textContent]);
        throw new Error('Interrupted');
      },
    };
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    module.setProperty('config', page('Old'));
    await settle();
    module.setProperty('animation', animation);
    module.setProperty('config', page('New'));
    await settle();
    expect(seen).toEqual([[false, 'Old', 'New', '']]);
    expect([module.textContent, oldViewParent.textContent, steps.at(-1)]).toEqual(['New', '', 'TransitionEnd New']);
    expect(error).toHaveBeenCalledWith('kxModule animation promise was rejected', expect.any(Error));
    error.mockRestore();
  });

  it('has the focus when the view that had it is gone', async () => {
    module.setProperty('animation', ModuleAnimations.fade);
    module.setProperty('config', { view: '<button>Next</button>' });
    await settle();
    module.querySelector('button')?.focus();
    module.setProperty('config', page('Next'));
    await settle();
    expect(document.activeElement).toBe(module);
    module.blur();
    expect(module.hasAttribute('tabindex')).toBe(false);
  });
});
