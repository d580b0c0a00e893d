/*
 * Tests the whole life of an element that creates its own component: initial values, property
 * changes, events, moving, actions, texts and attributes. `Gauge` records what happens to it in
 * `steps`, and `show` collects the change events in `events`. Updates are asynchronous, so the
 * tests change something, wait for `settle` and then compare both lists. `show` empties them after
 * the first rendering, which leaves just the effects of the test itself.
 */
import type { BridgedElement } from 'kxs/kxcustomelement';
import { EnvironmentContext } from 'kxs/kxenvironment';
import { useTestPage } from 'kxs/kxtestpage';
import { customElement, Root, registerCustomElement } from 'kxs/kxvcomponent';
import { Component, createElement as h } from 'preact';
import { useContext } from 'preact/hooks';
import { describe, expect, it } from 'vitest';

interface GaugeProps {
  label?: string;
  value?: number;
  unit?: string;
  state?: string;
  options?: { readonly colour?: string; readonly width?: number };
  title?: string;
  onValueChanged?: (value: number) => void;
  onStateChanged?: (state: string) => void;
  onKxAction?: (detail: object) => Promise<void>;
}

const steps: string[] = [];
/**
 * The instance that rendered last. Tests use it to call the callbacks in its props, as the
 * component itself would.
 */
let gauge: Gauge;

class Gauge extends Component<GaugeProps> {
  /**
   * `state` is both read-only and written back: the component may report it, but the application
   * can't set it. `title` is a global attribute that is listed as observed, so it reaches the
   * component as a prop.
   */
  static readonly metadata = {
    properties: {
      label: { type: 'string' },
      value: { type: 'number', writeback: true },
      unit: { type: 'string', enumValues: ['m', 'km'] },
      state: { type: 'string', readOnly: true, writeback: true },
      options: { type: 'object', properties: { colour: { type: 'string' }, width: { type: 'number' } } },
    },
    events: { kxAction: { bubbles: true, cancelable: true } },
    methods: { read: {} },
    extension: {
      _WRITEBACK_PROPS: ['value', 'state'],
      _READ_ONLY_PROPS: ['state'],
      _OBSERVED_GLOBAL_PROPS: ['title'],
    },
  };
  static readonly defaultProps: Partial<GaugeProps> = { unit: 'm', options: { colour: 'red' } };

  override componentDidMount(): void {
    steps.push('mounted');
  }

  override componentWillUnmount(): void {
    steps.push('unmounted');
  }

  read(prefix: string): string {
    return `${prefix}${this.props.value}`;
  }

  override render() {
    gauge = this;
    const { label, value, unit, options, title } = this.props;
    steps.push(`render ${value}`);
    // These values share the element with those of the application. The class and style have to be
    // merged with what is already there, and `title` becomes `aria-label`.
    return h(
      Root,
      { class: `gauge ${options?.colour}`, style: { display: 'block' }, id: 'own', 'aria-label': title },
      h('b', null, label, ' ', value, ' ', unit),
    );
  }
}

customElement('test-vdom-gauge')(Gauge);

/**
 * Records the calls of the loader below, so that a test can count them.
 */
const loadedLocales: (string | null)[] = [];

registerCustomElement(
  'test-vdom-greeting',
  () => {
    const { user, translations } = useContext(EnvironmentContext);
    return `${translations?.texts?.hello} in ${user.locale}`;
  },
  'Greeting',
  {},
  {},
  {
    texts: async (locale) => {
      loadedLocales.push(locale);
      return { hello: 'Hello' };
    },
  },
);

describe('an element of a virtual-DOM component', () => {
  const page = useTestPage();
  const events: unknown[] = [];

  async function show(
    markup = '<test-vdom-gauge value="3"></test-vdom-gauge>',
    properties = {},
  ): Promise<BridgedElement> {
    page.host.innerHTML = markup;
    const element = page.host.querySelector<BridgedElement>('test-vdom-gauge');
    if (!element) throw new Error('The markup has no element.');
    // Assigned before the first wait, so these properties are already there when the component is
    // created.
    Object.assign(element, properties);
    for (const name of ['value', 'options', 'state', 'label']) {
      element.addEventListener(`${name}Changed`, (event) => events.push(event instanceof CustomEvent && event.detail));
    }
    await page.settle();
    steps.length = 0;
    events.length = 0;
    return element;
  }

  it('prefers properties that were set before its creation over attributes, and attributes over defaults', async () => {
    const element = await show('<test-vdom-gauge value="3" label="Way" class="wide" title="Far"></test-vdom-gauge>', {
      value: 4,
    });
    // The property 4 wins over the attribute 3, but the attribute itself keeps its old text. "Way"
    // comes from an attribute, and "m" and the class "red" come from the defaults.
    expect(element.outerHTML).toBe(
      '<test-vdom-gauge value="3" label="Way" class="wide gauge red kx-complete" id="own" ' +
        'aria-label="Far" style="display: block;"><b>Way 4 m</b></test-vdom-gauge>',
    );
    expect([element.getProperty('unit'), element.getProperty('options.colour')]).toEqual(['m', 'red']);
    expect(Reflect.get(element, 'read').call(element, 'is ')).toBe('is 4');
  });

  it('reports several changes of a property once, and then renders once', async () => {
    const element = await show();
    Reflect.set(element, 'onValueChanged', () => steps.push('changed'));
    element.setProperties({ value: 4, label: 'Way' });
    // The value goes from 3 to 4 to 5, and the last call changes nothing. The result is one event
    // from 3 to 5, and 4 is never reported or rendered.
    element.setProperty('value', 5);
    element.setProperty('value', 5);
    // Nothing may happen synchronously, otherwise the changes couldn't be combined.
    expect(steps).toEqual([]);
    await page.settle();
    // The callback runs before the component renders the new value.
    expect(steps).toEqual(['changed', 'render 5']);
    expect(events).toEqual([
      { value: 'Way', previousValue: undefined, updatedFrom: 'external' },
      { value: 5, previousValue: 3, updatedFrom: 'external' },
    ]);
  });

  it("reports a change inside a property, and doesn't modify the old record", async () => {
    const element = await show();
    const before = { colour: 'blue', width: 1 };
    element.setProperty('options', before);
    await page.settle();
    // Drops the event for the whole record, so that just the change of `width` is compared.
    events.length = 0;
    element.setProperty('options.width', 2);
    await page.settle();
    const value = { colour: 'blue', width: 2 };
    const subproperty = { path: 'options.width', value: 2, previousValue: 1 };
    expect(events).toEqual([
      { subproperty, value, previousValue: { colour: 'blue', width: 1 }, updatedFrom: 'external' },
    ]);
    // The change was made in a copy. The application's own record keeps the width 1, while the
    // component gets the copy with 2.
    expect(before.width).toBe(1);
    expect(gauge.props.options).toEqual(value);
  });

  it('keeps its component when it is moved, and creates a new one when it returns later', async () => {
    const element = await show();
    element.setProperty('value', 7);
    await page.settle();
    steps.length = 0;
    // Removed and inserted again without waiting in between, which counts as a move: the component
    // is neither unmounted nor rendered again.
    element.remove();
    page.host.prepend(element);
    await page.settle();
    expect(steps).toEqual([]);
    // This time the element is still outside the page when the wait ends, so its component is
    // unmounted and its methods are refused.
    element.remove();
    await page.settle();
    expect(steps).toEqual(['unmounted']);
    expect(() => Reflect.get(element, 'read').call(element)).toThrow(
      'Cannot access methods before element is upgraded.',
    );
    // Changed while there is no component. The new one has to start with this label and with the
    // value 7 that the element has kept.
    element.setAttribute('label', 'New');
    page.host.append(element);
    await page.settle();
    expect(element.textContent).toBe('New 7 m');
    expect(element.classList.contains('kx-complete')).toBe(true);
  });

  it('applies values that the component writes, and renders them unless they are read-only', async () => {
    const element = await show();
    gauge.props.onStateChanged?.('full');
    gauge.props.onValueChanged?.(9);
    await page.settle();
    expect(events).toEqual([
      { value: 'full', previousValue: undefined, updatedFrom: 'internal' },
      { value: 9, previousValue: 3, updatedFrom: 'internal' },
    ]);
    // The element returns the new state, but the component doesn't get it back as a prop. That's
    // why there is one rendering, for the value 9, and none for "full".
    expect([element.getProperty('state'), gauge.props.state, steps]).toEqual(['full', undefined, ['render 9']]);
    expect(() => element.setProperty('state', 'x')).toThrow("Read-only property 'state' cannot be set.");
    expect(() => element.setProperty('unit', 'mi')).toThrow("Invalid value 'mi' found for property 'unit'.");
  });

  // A cancelled event rejects without a reason, a rejected promise passes its reason "no" on, and
  // a resolved one lets the action succeed.
  it.each([
    [(event: CustomEvent) => event.preventDefault(), undefined],
    [(event: CustomEvent) => event.detail.accept(Promise.reject('no')), 'no'],
    [(event: CustomEvent) => event.detail.accept(Promise.resolve()), 'done'],
  ])('reports to its component how listeners handled an action: %s', async (listener, outcome) => {
    await show();
    const received = new Promise<CustomEvent>((resolve) => {
      // The listeners are on the host and not on the element, so they depend on the event
      // bubbling. Each is removed after one event.
      page.host.addEventListener('kxAction', (event) => event instanceof CustomEvent && resolve(event), { once: true });
      page.host.addEventListener('kxAction', (event) => event instanceof CustomEvent && listener(event), {
        once: true,
      });
    });
    const detail = { by: 'key' };
    // Turns a rejection into a normal value, so that the three outcomes can be compared in the
    // same way.
    const result = gauge.props.onKxAction?.(detail).then(
      () => 'done',
      (reason) => reason,
    );
    // Compares a part of the detail, because the event's detail also has the `accept` function.
    expect((await received).detail).toMatchObject(detail);
    expect(await result).toBe(outcome);
  });

  it('loads its texts before the first render, once for all elements', async () => {
    page.host.innerHTML = '<test-vdom-greeting></test-vdom-greeting>'.repeat(2);
    await page.settle();
    // An earlier test may have set a locale with a region.
    expect(page.host.textContent).toMatch(/^(Hello in en(?:-US)?)\1$/);
    // Two elements were created, but the loader ran once. The pattern above also requires that
    // both show the same text.
    expect(loadedLocales).toHaveLength(1);
  });

  it('combines the changes of the application and the component', async () => {
    const element = await show('<test-vdom-gauge class="wide" title="Far"></test-vdom-gauge>');
    element.style.color = 'red';
    // Overwrites the whole attribute, including the classes of the component and `kx-complete`.
    // They have to be back after the update, with "blue" in place of "red", while "wide" is gone.
    element.setAttribute('class', 'low');
    element.setAttribute('title', 'Near');
    element.setProperty('options', { colour: 'blue' });
    await page.settle();
    expect([...element.classList].sort()).toEqual(['blue', 'gauge', 'kx-complete', 'low']);
    expect(element.getAttribute('aria-label')).toBe('Near');
    // The color set by the application stays next to the component's own `display`.
    expect(element.style.cssText).toBe('display: block; color: red;');
    // Without the attribute the prop has no value, so the `aria-label` made from it has to
    // disappear instead of keeping "Near".
    element.removeAttribute('title');
    await page.settle();
    expect(element.hasAttribute('aria-label')).toBe(false);
  });
});
