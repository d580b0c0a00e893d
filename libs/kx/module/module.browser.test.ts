/*
 * Exercises `kx-module` in a real page: which view it shows, in which order view models and events
 * are notified, and what is left after failures, moves and disposal. Before each test a new
 * element is created and its events are logged in `steps`. The `Page` view models write to the
 * same list, so it shows how callbacks and events interleave. Tests typically set a config, let
 * the page settle and compare the module's text with the log.
 */
import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import 'kxs/kxinputtext';
import { Logger } from 'kxs/kxlogger';
import { type ModuleAnimation, ModuleAnimations, type ModuleConfig, type ModuleViewModel } from 'kxs/kxmodule';
import { ModuleElementUtils } from 'kxs/kxmodule-element-utils';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Deferred } from '../kernel/deferred.ts';

const page = useTestPage();
let module: BridgedElement;
const steps: string[] = [];

beforeEach(async () => {
  // Emptied in place, because the view models and the event handlers all write to this one array.
  steps.length = 0;
  page.host.innerHTML = '<kx-module id="main"></kx-module>';
  const { firstElementChild } = page.host;
  if (!(firstElementChild instanceof BridgedElement)) throw new Error('The tag is not registered');
  module = firstElementChild;
  for (const type of ['kxViewConnected', 'kxViewDisconnected', 'kxTransitionStart', 'kxTransitionEnd']) {
    module.addEventListener(type, (event) => {
      const { viewModel } = event instanceof CustomEvent ? event.detail : {};
      // Drops the "kx" prefix: `kxViewConnected` for the view model Home is logged as
      // "ViewConnected Home".
      steps.push(`${type.slice(2)} ${viewModel?.name}`);
    });
  }
  await page.settle();
});

/** View model whose view shows its name, which is only set when the view is connected. */
class Page implements ModuleViewModel {
  title: unknown;

  constructor(readonly name: string) {}

  connected(view?: readonly Node[]): void {
    steps.push(`${this.name} in, ${view?.length} nodes`);
    // The first call comes before the bindings are applied, so `[[title]]` finds this observable.
    // If the module applied them earlier, the heading would have no title to read at that moment.
    this.title = observable(this.name);
  }

  disconnected(view?: readonly Node[]): void {
    // When the module itself leaves the page there is no `view`, and the entry reads "undefined
    // nodes".
    steps.push(`${this.name} out, ${view?.length} nodes`);
  }

  transitionCompleted(): void {
    steps.push(`${this.name} completed transition`);
  }

  dispose(): void {
    steps.push(`${this.name} disposed`);
  }
}

/** Returns the message of the unhandled rejection that `act` causes. */
function failureOf(act: () => void): Promise<string> {
  // Setting a property doesn't return the promise of the load, so a failure only surfaces as an
  // unhandled rejection. The handler is registered before `act` runs, and it stops the event so
  // that other listeners don't report it. If nothing is rejected, the promise stays pending and
  // the test times out.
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
/**
 * Creates a new view model on each call, because by default a view model is disposed when its view
 * is replaced.
 */
const createConfig = (name: string): ModuleConfig => ({ view, viewModel: new Page(name) });

describe('a module', () => {
  it('shows a view with its view model, and disposes the previous one', async () => {
    module.setProperty('config', createConfig('Home'));
    await page.settle();
    expect(module.innerHTML).toBe('<h1>Home</h1>');
    // `splice(0)` returns the entries and empties the log, so the next comparison covers only the
    // second view.
    expect(steps.splice(0)).toEqual([
      'TransitionStart Home',
      'Home in, 1 nodes',
      'ViewConnected Home',
      'Home completed transition',
      'TransitionEnd Home',
    ]);
    // A promise is accepted as well as a plain config. The old view is disconnected and disposed
    // before the new one is connected, all within one transition.
    module.setProperty('config', Promise.resolve(createConfig('List')));
    await page.settle();
    expect(module.innerHTML).toBe('<h1>List</h1>');
    expect(steps).toEqual([
      'TransitionStart List',
      'Home out, 1 nodes',
      'ViewDisconnected Home',
      'Home disposed',
      'List in, 1 nodes',
      'ViewConnected List',
      'List completed transition',
      'TransitionEnd List',
    ]);
  });

  it('never replaces a newer view with a late one', async () => {
    const late = new Deferred<ModuleConfig>();
    module.setProperty('config', late.promise);
    module.setProperty('config', Promise.resolve(createConfig('New')));
    await page.settle();
    late.resolve(createConfig('Late'));
    // Lets the callbacks of the late promise run first. Without this pause the check would pass
    // before the late config had a chance to show.
    await new Promise((resolve) => setTimeout(resolve));
    expect([module.textContent, steps.some((step) => step.includes('Late'))]).toEqual(['New', false]);
  });

  it('shows a kept view again unchanged, and rejects one that was released', async () => {
    // The input is created by a binding, so finding the same element later proves that the
    // bindings were kept and not applied again.
    const nodes = HtmlUtils.stringToNodeArray('<kx-bind-if test="[[title]]"><input></kx-bind-if>');
    const reusableConfig: ModuleConfig = { view: nodes, viewModel: new Page('Kept'), cleanupMode: 'none' };
    module.setProperty('config', reusableConfig);
    await page.settle();
    const input = module.querySelector('input');
    module.setProperty('config', createConfig('Other'));
    await page.settle();
    expect([input?.isConnected, steps.includes('Kept disposed')]).toEqual([false, false]);
    steps.length = 0;
    // Passes a copy to show that a kept view is recognized even if the config object is a
    // different one.
    module.setProperty('config', { ...reusableConfig });
    await page.settle();
    expect(module.querySelector('input')).toBe(input);
    expect(steps).toContain('ViewConnected Kept');
    // Takes the kept view off the page before it's released. Only the release disposes its view
    // model, not the replacement.
    module.setProperty('config', createConfig('Other'));
    await page.settle();
    ModuleElementUtils.releaseView(reusableConfig);
    expect(steps.at(-1)).toBe('Kept disposed');
    expect(await failureOf(() => module.setProperty('config', { ...reusableConfig }))).toBe(
      "The kx-module with id 'main' cannot apply binding on a previously cleaned view.",
    );
    // The released config is rejected before the swap begins, so the current view stays.
    expect(module.textContent).toBe('Other');
  });

  it.each([
    ['a config that fails', () => Promise.reject(new Error('Offline')), 'Offline'],
    ['a config without a view', () => ({ view: null }), "The module's View was resolved to null"],
    ['a view of an unsupported type', () => ({ view: 7 }), 'The View (7) has an unsupported type'],
  ])('keeps its view and becomes ready despite %s', async (_, makeConfig, message) => {
    module.setProperty('config', createConfig('Home'));
    await page.settle();
    expect(await failureOf(() => module.setProperty('config', makeConfig()))).toBe(message);
    await page.settle();
    expect(module.textContent).toBe('Home');
  });

  it('ends the busy states of the old view, and shows the new one even if the old view model throws', async () => {
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const old = {
      // Nothing calls the function that would end this busy state. It has to go away when the next
      // view is shown.
      connected: () => Context.getContext(module).getBusyContext().addBusyState({ description: 'For ever' }),
      disconnected() {
        throw new Error('Fault');
      },
    };
    module.setProperty('config', { view: 'Old', viewModel: old });
    // Waits for the text and not for the page to settle, since the busy state above is still open.
    await vi.waitFor(() => expect(module.textContent).toBe('Old'));
    module.setProperty('config', createConfig('New'));
    await page.settle();
    // The fault in `disconnected` is logged once and doesn't stop the swap.
    expect([module.textContent, error.mock.calls.length]).toEqual(['New', 1]);
    error.mockRestore();
  });

  it('notifies its view when the module leaves the page and returns, and is disposed with the surrounding view', async () => {
    const outer = new Page('Outer');
    module.setProperty('config', {
      view: '<kx-module config="[[inner]]"></kx-module>',
      viewModel: Object.assign(outer, { inner: createConfig('Inner') }),
    });
    await page.settle();
    steps.length = 0;
    page.host.remove();
    document.body.append(page.host);
    // The entries are there right after the two calls, because the element callbacks run
    // synchronously. The outer module is notified before the inner one. Events of the inner module
    // are missing, as only the outer element has the logging handlers.
    expect(steps.splice(0)).toEqual([
      'Outer out, undefined nodes',
      'ViewDisconnected Outer',
      'Inner out, undefined nodes',
      'Outer in, undefined nodes',
      'ViewConnected Outer',
      'Inner in, undefined nodes',
    ]);
    module.setProperty('config', createConfig('Next'));
    await page.settle();
    // On disposal the order is reversed: the inner view ends before the outer one. The pattern is
    // case-sensitive, so the name "Outer" alone doesn't match it.
    expect(steps.filter((step) => /out|disposed/.test(step))).toEqual([
      'Inner out, 1 nodes',
      'Inner disposed',
      'Outer out, 1 nodes',
      'Outer disposed',
    ]);
  });

  it('keeps the new view when the module is moved during the animation', async () => {
    module.setProperty('config', createConfig('Home'));
    await page.settle();
    // This animation never ends, so the swap is still under way when the module is moved.
    const animation: ModuleAnimation = { prepareAnimation: () => undefined, animate: () => new Promise(() => {}) };
    module.setProperty('animation', animation);
    module.setProperty('config', createConfig('List'));
    await vi.waitFor(() => expect(steps).toContain('ViewConnected List'));
    page.host.prepend(document.createElement('div'));
    // Appending an element that is already in the page removes it first, so the module is detached
    // and reattached in one step. Detaching finishes the swap.
    page.host.firstElementChild?.append(module);
    await page.settle();
    expect([module.textContent, steps.includes('List disposed')]).toEqual(['List', false]);
  });

  it('shows both views in the elements of an animation, and finishes even if the animation fails', async () => {
    const [oldViewParent, newViewParent] = [document.createElement('aside'), document.createElement('section')];
    page.host.append(oldViewParent, newViewParent);
    const seen: unknown[] = [];
    const animation: ModuleAnimation = {
      prepareAnimation: () => ({ oldViewParent, newViewParent }),
      async animate({ isInitial }) {
        // Records the state during the animation: each view is in its own parent, and the module
        // is empty.
        seen.push([isInitial, oldViewParent.textContent, newViewParent.textContent, module.textContent]);
        throw new Error('Interrupted');
      },
    };
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    module.setProperty('config', createConfig('Old'));
    await page.settle();
    // Set only after the first view has settled, so `animate` runs once, with `isInitial` false.
    module.setProperty('animation', animation);
    module.setProperty('config', createConfig('New'));
    await page.settle();
    expect(seen).toEqual([[false, 'Old', 'New', '']]);
    // Despite the rejected animation, the new view has moved into the module, the old one is gone
    // from its parent, and the transition end is reported.
    expect([module.textContent, oldViewParent.textContent, steps.at(-1)]).toEqual(['New', '', 'TransitionEnd New']);
    expect(error).toHaveBeenCalledWith('kxModule animation promise was rejected', expect.any(Error));
    error.mockRestore();
  });

  it.each([
    ['', undefined],
    ['with an animation', ModuleAnimations.fade],
  ])('saves typed text and takes the focus when the view that had it is replaced %s', async (_how, animation) => {
    const town = observable('');
    module.setProperty('animation', animation);
    const field = '<kx-input-text label-hint="Town" value="{{town}}"></kx-input-text>';
    module.setProperty('config', { view: field, viewModel: { town } });
    await page.settle();
    module.querySelector('input')?.focus();
    // The test doesn't leave the field after typing, so the text reaches `town` only if replacing
    // the view saves it.
    await userEvent.keyboard('Cork');
    module.setProperty('config', createConfig('Next'));
    await page.settle();
    // The focused input is gone, so the module itself takes the focus and it doesn't fall back to
    // the body.
    expect([document.activeElement, town.value]).toEqual([module, 'Cork']);
    module.blur();
    // The `tabindex` that lets the module take the focus is temporary and goes away on blur.
    expect(module.hasAttribute('tabindex')).toBe(false);
  });
});
