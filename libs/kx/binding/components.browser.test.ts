/*
 * Checks how elements of the framework are bound: first values, batched updates, changes written
 * back, values provided to inner elements, listeners and late registration. The tests share a test
 * element whose properties cover the different binding modes, and a helper that compiles markup,
 * binds a copy and only then puts it into the page. Changes from inside the element are simulated
 * with an event that its view model turns into property assignments. Timing matters in many cases,
 * so the tests either wait for the page to settle or drive the change queue directly.
 */
import { compileView, DataBindingProvider } from 'kxs/kxbinding';
import { getGlobalChangeQueue } from 'kxs/kxbindingshared';
import 'kxs/kxcomponentcore';
import { Composite, type ElementMetadata } from 'kxs/kxcomposite';
import { Config } from 'kxs/kxconfig';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { Logger } from 'kxs/kxlogger';
import { computed, observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { customElement, Root } from 'kxs/kxvcomponent';
import { Component, createElement } from 'preact';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { getElementState } from '../elements/registry.ts';
import { failures } from '../observable/index.ts';

/**
 * The properties differ in how they bind: value is written back, hint isn't, state is read-only
 * but reports changes, and options has a nested property. The value of edge is provided under the
 * name testEdge, with "top" turned into "above", and around consumes that name.
 */
const metadata: ElementMetadata = {
  properties: {
    value: { type: 'any', writeback: true },
    hint: { type: 'string' },
    state: { type: 'string', readOnly: true, writeback: true },
    options: { type: 'object', writeback: true, properties: { colour: { type: 'string' } } },
    edge: {
      type: 'string',
      binding: { provide: [{ name: 'testEdge', default: 'none', transform: { top: 'above' } }] },
    },
    around: { type: 'string', binding: { consume: { name: 'testEdge' } } },
  },
  events: { testAction: {} },
};

/**
 * Assigns the details of a change-inside event to the element's properties, so that a test can act
 * as the component itself and not as an outside caller.
 */
class Field {
  constructor(readonly context: { readonly element: HTMLElement; readonly properties: Record<string, unknown> }) {
    this.context.element.addEventListener('change-inside', (event) => {
      if (event instanceof CustomEvent) Object.assign(this.context.properties, event.detail);
    });
  }
}

// The slot lets elements nested in the markup of a test appear inside this one.
Composite.register('test-binding-field', { view: '<kx-bind-slot></kx-bind-slot>', viewModel: Field, metadata });

/** Reports its changes at the end of a task. */
class Gauge extends Component<{ value?: number }> {
  static readonly metadata = { properties: { value: { type: 'number', writeback: true } } };

  override render() {
    return createElement(Root, null, this.props.value);
  }
}

customElement('test-binding-gauge')(Gauge);

describe('An element of the framework', () => {
  const page = useTestPage();
  let unbind: () => void;

  beforeEach(() => {
    delete page.host.dataset.kxBindingProvider;
  });

  // A test that doesn't use show has to set unbind itself. Calling it twice is harmless, because
  // the first call empties the list of bindings.
  afterEach(() => unbind());

  async function show(markup: string, data: object) {
    const copy = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
    // Bound before the content is appended, so the first values arrive while the element is still
    // outside the page.
    unbind = copy.bind({ $data: data });
    page.host.append(copy.content);
    await page.settle();
    const [element] = page.host.children;
    if (!element) throw new Error('Nothing is shown');
    const get = (name: string) => Reflect.get(element, name);
    const changeInside = (detail: object) => element.dispatchEvent(new CustomEvent('change-inside', { detail }));
    return { element, get, changeInside };
  }

  it('takes the first values at once and later ones in a batch, and writes its own changes back', async () => {
    const value = observable<unknown>([1]);
    const hint = observable('first');
    const { element, get, changeInside } = await show(
      '<test-binding-field value="{{value}}" hint="[[hint]]" options.colour="{{colour}}"></test-binding-field>',
      { value, hint, colour: 'red' },
    );
    expect([get('value'), get('hint'), get('options')]).toEqual([[1], 'first', { colour: 'red' }]);
    // Equal but not identical: the element holds its own copy of the array.
    expect(get('value')).not.toBe(value.value);

    const setProperties = vi.spyOn(element as HTMLElement & { setProperties(values: object): void }, 'setProperties');
    // Two changes before the next batch collapse into one. The element still shows "first" until
    // the queue delivers, and then a single setProperties call carries "third" together with the
    // new value.
    hint.value = 'second';
    hint.value = 'third';
    value.value = 'new';
    expect(get('hint')).toBe('first');
    await getGlobalChangeQueue().getThrottlePromise();
    expect(setProperties.mock.calls).toEqual([[{ hint: 'third', value: 'new' }]]);

    // Both properties change inside the element, but only value has a two-way expression. So the
    // model gets "typed" and keeps "third", while the element shows its own hint.
    changeInside({ value: 'typed', hint: 'own' });
    expect([value.value, hint.value]).toEqual(['typed', 'third']);
    await page.settle();
    expect([get('value'), get('hint')]).toEqual(['typed', 'own']);
  });

  it('combines bound values with values from its attributes, even if it is bound before it enters the page', async () => {
    const { get } = await show(
      `<test-binding-field options='{"size":1}' options.colour="[[colour]]"></test-binding-field>`,
      { colour: 'red' },
    );
    // The size comes from the JSON attribute and the colour from the binding, and neither replaces
    // the other.
    expect(get('options')).toEqual({ size: 1, colour: 'red' });
  });

  it('keeps the newest value when the element reports an older one late', async () => {
    const value = observable(1);
    const { element } = await show('<test-binding-gauge value="{{value}}"></test-binding-gauge>', { value });
    value.value = 2;
    // Delivers 2 at once, so that the gauge has an older value to report when the model has
    // already moved on to 3.
    getGlobalChangeQueue().deliverChanges();
    value.value = 3;
    await page.settle();
    expect([value.value, element.textContent]).toEqual([3, '3']);
    // A real change to the same number must reach the model. This shows that the late report
    // wasn't ignored merely because of its value.
    Object.assign(element, { value: 2 });
    await page.settle();
    expect(value.value).toBe(2);
  });

  // The rate limit delays the notification for "typed". When it arrives, the binding queues that
  // value, and the subscriber then picks another one before the batch is delivered. The queued
  // value must be dropped, so the element reports only "picked".
  it('keeps a value that the user picks while an older one is on its way to the element', async () => {
    const value = observable('old').rateLimit(20);
    const { element, changeInside } = await show('<test-binding-field value="{{value}}"></test-binding-field>', {
      value,
    });
    const shown: unknown[] = [];
    element.addEventListener('valueChanged', (event) => shown.push((event as CustomEvent).detail.value));
    // The binding is notified before this subscriber, but delivers the value later, with the next batch.
    const unsubscribe = value.subscribe(() => changeInside({ value: 'picked' }));
    value.value = 'typed';
    await vi.waitUntil(() => shown.length > 0);
    unsubscribe();
    await getGlobalChangeQueue().getThrottlePromise();
    expect([value.peek(), shown]).toEqual(['picked', ['picked']]);
  });

  // The rows cover a plain property, a computed without a setter, a call that can't be assigned
  // to, and a one-way expression. Only the second and third log a reason, because a one-way
  // expression never attempts to write.
  it.each([
    ['{{data.state}}', 'new', undefined],
    ['{{fixed}}', 'old', 'the observable is not writeable'],
    ['{{read()}}', 'old', 'the expression is not a valid update target'],
    ['[[data.state]]', 'old', undefined],
  ])('writes changes back to %s if it is writable', async (expression, expected, reason) => {
    const data = { state: 'old' };
    const info = vi.spyOn(Logger, 'info');
    const { get, changeInside } = await show(`<test-binding-field state="${expression}"></test-binding-field>`, {
      data,
      fixed: computed(() => 1),
      read: () => 1,
    });
    // The model has a value, but a read-only property doesn't receive it from the binding.
    expect(get('state')).toBeUndefined();
    changeInside({ state: 'new' });
    expect(data.state).toBe(expected);
    const logged = info.mock.calls.filter(([text]) => String(text).includes('was not updated'));
    const message = "The expression '%s' for property '%s' was not updated because %s.";
    // Cutting two characters from both ends leaves the bare expression, so "{{fixed}}" is logged
    // as "fixed".
    expect(logged).toEqual(reason ? [[message, expression.slice(2, -2), 'state', reason]] : []);
    info.mockRestore();
  });

  it('writes a nested property back', async () => {
    const colour = observable('red');
    const { changeInside } = await show(
      '<test-binding-field options.colour="{{colour}}" options.size="{{size}}"></test-binding-field>',
      { colour, size: 1 },
    );
    // The event replaces the whole options object. Only options is declared with writeback, yet
    // the nested colour follows it, because a nested property changes with the one that contains
    // it.
    changeInside({ options: { colour: 'blue', size: 1 } });
    expect(colour.value).toBe('blue');
  });

  it('takes valid values even if others are invalid', async () => {
    const data = observable<{ hint: string; options: unknown }>({ hint: 'Kim', options: { colour: 'red' } });
    vi.spyOn(failures, 'report').mockImplementation(() => {});
    const { get } = await show(
      '<test-binding-field options="[[data.value.options]]" hint="[[data.value.hint]]"></test-binding-field>',
      { data },
    );
    // Both properties change in the same batch. The string "none" isn't a valid object for
    // options, so it is reported once, and the valid hint must still arrive.
    data.value = { hint: 'Lee', options: 'none' };
    await getGlobalChangeQueue().getThrottlePromise();
    expect(get('hint')).toBe('Lee');
    expect(failures.report).toHaveBeenCalledOnce();
    vi.restoreAllMocks();
  });

  it('provides values to the elements inside it, unless they have their own', async () => {
    const edge = observable('top');
    const { element } = await show(
      `<test-binding-field edge="[[edge]]">
        <p><test-binding-field></test-binding-field></p>
        <test-binding-field around="own"></test-binding-field>
        <test-binding-field edge="start"><test-binding-field></test-binding-field></test-binding-field>
      </test-binding-field>`,
      { edge },
    );
    const inner = [...element.querySelectorAll('test-binding-field')];
    const around = () => inner.map((field) => Reflect.get(field, 'around'));
    // In document order: the first field inherits "top" as "above", the second has its own value,
    // and the third still inherits from outside, because its own edge applies only to the field
    // within it. That one gets "start", which has no transform.
    expect(around()).toEqual(['above', 'own', 'above', 'start']);
    edge.value = 'bottom';
    await page.settle();
    expect(around()).toEqual(['bottom', 'own', 'bottom', 'start']);
    // Without its attribute, the second field falls back to the provided value, which is "bottom"
    // by now.
    inner[1]?.removeAttribute('around');
    await page.settle();
    expect(around()[1]).toBe('bottom');
    const engine = await Config.__getTemplateEngine({ customElement: element });
    const template = document.createElement('template');
    template.innerHTML = '<test-binding-field></test-binding-field>';
    // Content drawn later through the template engine must also receive the current provided
    // value, not just content that was there at binding time.
    const [drawn] = engine.execute(element, template, {}, null, element);
    await page.settle();
    expect(drawn).toHaveProperty('around', 'bottom');
  });

  it('calls listeners with the event, the data and the context', async () => {
    const calls: unknown[][] = [];
    const data = {
      onAction(...values: unknown[]) {
        calls.push([this, ...values]);
      },
    };
    const { element } = await show(
      '<test-binding-field on-test-action="[[onAction]]" on-click="[[onAction]]" on-other="static"></test-binding-field>',
      data,
    );
    const events = ['testAction', 'click', 'other'].map((type) => new Event(type));
    for (const event of events) element.dispatchEvent(event);
    unbind();
    element.dispatchEvent(new Event('click'));
    // Two calls are expected from four events. The attribute for "other" holds plain text and
    // creates no listener, and the last click comes after unbinding. The data object serves as the
    // receiver and as the second argument.
    expect(calls).toEqual(events.slice(0, 2).map((event) => [data, event, data, { $data: data }]));
  });

  it('treats attribute text that is set later as a value, never as an expression', async () => {
    const hint = observable('bound');
    const spy = vi.fn();
    const { element, get } = await show('<test-binding-field hint="[[hint]]"></test-binding-field>', { hint, spy });
    // Text that looks like an expression is neither evaluated nor taken as a value, so the bound
    // hint stays.
    element.setAttribute('hint', '[[spy()]]');
    await page.settle();
    expect([get('hint'), spy.mock.calls]).toEqual(['bound', []]);
    element.setAttribute('hint', 'fixed');
    // Once plain attribute text has set the property, later changes of the bound observable no
    // longer override it.
    hint.value = 'late';
    await page.settle();
    expect(get('hint')).toBe('fixed');
  });

  it('is bound as soon as its tag is registered', async () => {
    const markup = '<div><test-binding-late title="[[text]]"></test-binding-late></div>';
    const { element } = await show(markup, { text: 'Hello' });
    Composite.register('test-binding-late', {
      view: '<kx-bind-text value="[[$properties.title]]"></kx-bind-text>',
      viewModel: {},
      metadata: { properties: { title: { type: 'string' } } },
    });
    // The site began waiting for this tag when the view was bound, so its callback runs before the
    // test continues.
    await customElements.whenDefined('test-binding-late');
    await page.settle();
    expect(element.textContent).toBe('Hello');
  });

  it('waits for the bindings inside it if it tracks its children', async () => {
    Composite.register('test-binding-tracking', {
      view: '<b></b>',
      viewModel: {},
      metadata: { extension: { _TRACK_CHILDREN: 'immediate' } },
    });
    const provider = DataBindingProvider.getInstance();
    const element = document.createElement('test-binding-tracking');
    const state = getElementState(element);
    // No view is bound in this test, so the cleanup only removes the element.
    unbind = () => element.remove();
    const [resolveDirect, resolveDeep] = [true, false].map((immediate) =>
      provider.__RegisterBindingAppliedPromiseForChildren(element, immediate),
    );
    provider.__NotifyBindingsApplied(element);
    // Registered after the notification, yet the element has to wait for this child too.
    const resolveLate = provider.__RegisterBindingAppliedPromiseForChildren(element, true);
    const isBoundAfter = async (resolve: (() => void) | undefined) => {
      resolve?.();
      // A timer lets pending promise callbacks finish before the state is checked.
      await new Promise((done) => setTimeout(done));
      return state?.getBindingProvider() === provider;
    };
    // The calls run one after another. The element counts as bound only after the late child has
    // resolved, as the third result shows.
    expect([
      await isBoundAfter(resolveDeep),
      await isBoundAfter(resolveDirect),
      await isBoundAfter(resolveLate),
    ]).toEqual([false, false, true]);
  });
});
