/*
 * Drives the creation cycle of bare custom elements by hand and checks when it completes, fails or
 * blocks the page. Three tags registered up front differ only in how they track children, so the
 * same markup can run against each option. Most tests add an element, start its cycle through
 * create, then settle bindings or children while the promise is pending. The last ones cover
 * mutations, provider types and descriptive text, which need no cycle.
 */
import { ChildMutationObserver } from 'kxs/kxchildmutationobserver';
import { Context } from 'kxs/kxcontext';
import { CHILD_BINDING_PROVIDER, CustomElementUtils, ElementState } from 'kxs/kxcustomelement-utils';
import { useTestPage } from 'kxs/kxtestpage';
import { describe, expect, it } from 'vitest';
import type { BindingProvider } from './bindingProvider.ts';
import type { TrackChildren } from './metadata.ts';

/**
 * Has no lifecycle callbacks, so connecting an element starts no creation; the tests do that
 * through create.
 */
class TestElement extends HTMLElement {}

function register(tag: string, tracking: TrackChildren = 'none'): void {
  const descriptor = { metadata: { extension: { _TRACK_CHILDREN: tracking } } };
  // The browser accepts a constructor for one tag only, hence a new subclass on each call.
  CustomElementUtils.registerElement(tag, { descriptor, stateClass: ElementState }, class extends TestElement {});
}
register('test-state');
register('test-state-immediate', 'immediate');
register('test-state-nearest', 'nearestCustomElement');

const provider: BindingProvider = { __CleanNode: () => {}, __GetThrottlePromise: () => Promise.resolve() };

describe('the creation of an element', () => {
  const page = useTestPage();

  function stateOf(element: Element | null): ElementState {
    const state = element && CustomElementUtils.getElementState(element);
    if (!state) throw new Error('The tag is not registered.');
    return state;
  }

  function add(tag: string, markup = ''): ElementState {
    const element = document.createElement(tag);
    element.innerHTML = markup;
    page.host.append(element);
    return stateOf(element);
  }

  // Turns the outcome into text, so a rejection can be compared like a result. A disposed element
  // rejects without a reason and gives "incomplete: undefined". setCreateCallback attaches its own
  // handlers first, so state and class are final when the text arrives.
  function create(state: ElementState, callback: () => unknown = () => {}): Promise<string> {
    state.startCreationCycle();
    state.setCreateCallback(callback);
    return (state.GetCreatedPromise() ?? Promise.resolve()).then(
      () => 'complete',
      (reason) => `incomplete: ${reason}`,
    );
  }

  const isPageReady = () => Context.getPageContext().getBusyContext().isReady();

  it('waits for the binding provider, and stops waiting when the bindings are disposed of', async () => {
    page.host.dataset.kxBindingProvider = 'databinding';
    const steps: string[] = [];
    const [bound, disposed] = [add('test-state'), add('test-state')];
    bound.setBindingProviderCallback(() => steps.push('applied'));
    const results = Promise.all([create(bound, () => steps.push('created')), create(disposed)]);
    await Promise.resolve();
    expect([steps, isPageReady()]).toEqual([[], false]);
    // Both cycles already wait on a deferred provider. Resolving it runs the applied callback at
    // once, while the create callback follows in a later microtask, which fixes the order of the
    // steps.
    bound.resolveBindingProvider(provider);
    disposed.disposeBindingProvider();
    expect(await results).toEqual(['complete', 'incomplete: undefined']);
    expect(steps).toEqual(['applied', 'created']);
    expect(bound.Element.className).toBe('kx-complete');
    // Disposal is a final state: the Incomplete that follows the rejection is ignored, so the
    // class is added just once.
    expect(disposed.Element.className).toBe('kx-incomplete');
    expect(isPageReady()).toBe(true);
  });

  it('marks a failed element as incomplete and stops blocking the page', async () => {
    // The capture phase runs before the listener that would fail the whole test run.
    const failure = new Promise((resolve) => {
      const listener = (event: PromiseRejectionEvent) => {
        event.preventDefault();
        event.stopImmediatePropagation();
        resolve(event.reason);
      };
      window.addEventListener('unhandledrejection', listener, { capture: true, once: true });
    });
    const state = add('test-state');
    // The error surfaces twice: create gets the rejection, and the handler in setCreateCallback
    // rethrows the reason into a promise that nobody handles, which raises the event awaited
    // below.
    const result = await create(state, () => {
      throw 'broken';
    });
    expect([result, await failure, isPageReady()]).toEqual(['incomplete: broken', 'broken', true]);
    expect(state.isFailed()).toBe(true);
  });

  it.each([
    ['test-state', []],
    ['test-state-immediate', ['direct']],
    ['test-state-nearest', ['direct', 'deeper']],
  ])('waits for tracked children: %s %s', async (tag, expected) => {
    const state = add(
      tag,
      '<test-state id="direct"><test-state id="inside"></test-state></test-state>' +
        '<p><test-state id="deeper"></test-state></p>',
    );
    const order: string[] = [];
    // The delay of 5 ms lets a parent that doesn't wait come first in the order.
    const children = [...state.Element.querySelectorAll('test-state')].map((child) =>
      create(stateOf(child), () => new Promise((resolve) => setTimeout(resolve, 5))).then(() => order.push(child.id)),
    );
    await create(state, () => order.push('parent'));
    // Keeps what finished before the parent. With nearestCustomElement, the order direct, inside,
    // deeper, parent leaves direct and deeper. The id inside is dropped because it's nested in
    // another custom element and may finish earlier without being tracked.
    expect(order.slice(0, order.indexOf('parent')).filter((id) => id !== 'inside')).toEqual(expected);
    await Promise.all(children);
  });

  it('waits for a child whose creation starts slightly later', async () => {
    const state = add('test-state-immediate', '<test-state></test-state>');
    const order: string[] = [];
    const created = create(state, () => order.push('parent'));
    queueMicrotask(() => {
      const slow = () => new Promise((resolve) => setTimeout(resolve, 5)).then(() => order.push('child'));
      void create(stateOf(state.Element.firstElementChild), slow);
    });
    await created;
    expect(order).toEqual(['child', 'parent']);
  });

  it('stops waiting for a child that the page removes', async () => {
    page.host.dataset.kxBindingProvider = 'databinding';
    const state = add('test-state-immediate', '<test-state></test-state>');
    const child = stateOf(state.Element.firstElementChild);
    const results = Promise.all([create(child), create(state)]);
    // With a provider, the parent takes the branch that waits for the child's creation, not just
    // its definition. The child's rejection must not reach it, or its Promise.all would reject
    // too.
    state.resolveBindingProvider(provider);
    await Promise.resolve();
    child.disposeBindingProvider();
    expect(await results).toEqual(['incomplete: undefined', 'complete']);
  });

  it('waits for a child whose tag is registered later', async () => {
    const state = add('test-state-immediate', '<test-state-late></test-state-late>');
    let isDone = false;
    const created = create(state).then(() => {
      isDone = true;
    });
    await new Promise((resolve) => setTimeout(resolve, 5));
    expect(isDone).toBe(false);
    // No cycle is started for the child, so its definition alone releases the parent. A tag can't
    // be defined twice, so this name has to stay unique to the test.
    register('test-state-late');
    await created;
  });

  it.each([
    ['test-state', []],
    ['test-state-immediate', ['direct']],
    ['test-state-nearest', ['direct', 'deeper']],
  ])('reports changes of tracked children: %s %s', (tag, expected) => {
    const { Element: element } = add(tag, '<p><test-state></test-state></p>');
    const reportedTexts: string[] = [];
    const observer = new ChildMutationObserver(element, (records) => {
      reportedTexts.push(...records.flatMap(({ addedNodes }) => [...addedNodes].map((node) => node.textContent ?? '')));
    });
    observer.observe();
    element.append('direct');
    element.querySelector('p')?.append('deeper');
    element.querySelector('test-state')?.append('another element');
    // A native observer drops pending records on disconnect. This test never yields, so the
    // records have to be delivered before the call returns.
    observer.disconnect();
    expect(reportedTexts).toEqual(expected);
  });

  it('inherits the binding provider type from its ancestors', () => {
    page.host.innerHTML = '<section><test-state></test-state></section><p data-kx-binding-provider="magic"></p>';
    const [inner, parentWithUnknownProvider] = [
      stateOf(page.host.querySelector('test-state')),
      page.host.querySelector('p'),
    ];
    // The state caches the type on the first request, so this has to be set before.
    Object.assign(page.host.firstElementChild ?? {}, { [CHILD_BINDING_PROVIDER]: 'vdom' });
    expect(inner.getBindingProviderType()).toBe('vdom');
    const detached = stateOf(document.createElement('test-state'));
    expect(() => detached.getBindingProviderType()).toThrow('for a disconnected subtree');
    parentWithUnknownProvider?.append(document.createElement('test-state'));
    // The provider is looked up in an async method, so the unknown type arrives as a rejection,
    // not a throw. Returning the promise makes the runner wait for it.
    return expect(
      stateOf(parentWithUnknownProvider?.firstElementChild ?? null).getBindingProviderPromise(),
    ).rejects.toThrow("Unknown binding provider 'magic'.");
  });
});

it('uses the first label with text as the name of an element', () => {
  const element = document.createElement('test-state');
  element.innerHTML = '<b id="test-label"> Open\n orders </b>';
  document.body.append(element);
  // An empty label counts as missing, so the search goes on to labelled-by, whose text is trimmed
  // and collapsed to "Open orders". It stops there, before label-hint.
  element.setAttribute('aria-label', '');
  element.setAttribute('labelled-by', 'test-label');
  element.setAttribute('label-hint', 'Hint');
  expect(CustomElementUtils.getElementState(element)?.getDescriptiveText()).toBe('Open orders');
  element.remove();
});
