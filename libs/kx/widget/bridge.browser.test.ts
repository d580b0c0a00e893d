/*
 * Checks in a browser how custom elements are bridged to the code behind them. Three tags are
 * registered: a field whose widget sits on an inner input, a composite with a slot, and a lamp
 * drawn by a plain class. show() creates an element from markup and records its change events in
 * `events`, while the widget and the lamp log their hooks in `calls`. Both arrays and
 * `focusTarget` are shared by the tests, so the arrays are emptied before each one, and the test
 * that sets `focusTarget` resets it.
 */
import {
  BaseComponent,
  type BaseOptions,
  createDynamicPropertyGetter,
  getWidget,
  removeNode,
  setDefaultOptions,
} from 'kxs/kxcomponentcore';
import { Composite } from 'kxs/kxcomposite';
import { BridgedElement, CustomElementBridge, type DefinitionContext } from 'kxs/kxcustomelement';
import { CustomElementUtils } from 'kxs/kxcustomelement-utils';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it } from 'vitest';
import { compileView } from '../binding/compileView.ts';

interface FieldOptions extends BaseOptions {
  value?: string | null;
  readOnly?: boolean;
  size?: number;
  limits?: { low?: number; high?: number };
}

/** Calls to the widgets of all fields in a test. */
const calls: string[] = [];

/** Element that takes the focus of fields, instead of their inner element. */
let focusTarget: HTMLElement | undefined;

/**
 * The widget behind test-field. It logs what the bridge calls on it and offers methods that act as
 * a user would.
 */
class Field extends BaseComponent<FieldOptions> {
  static override readonly widgetName = 'kxTestField';
  static override readonly defaults = { readOnly: false, size: 1 };

  override _WatchedAttributeChanged(name: string, before: string | null, after: string | null): void {
    calls.push(`${name}: ${before} > ${after}`);
  }

  override GetFocusElement(): HTMLElement {
    return focusTarget ?? super.GetFocusElement();
  }

  /**
   * The context carries the event and `internalSet`, by which the change is reported with the
   * original event and as 'internal' instead of 'external'.
   */
  type(value: string, originalEvent: Event): void {
    this.option('value', value, { _context: { originalEvent, internalSet: true } });
  }

  finish(): boolean {
    return this._trigger('beforeFinish', null, { by: 'field' });
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    calls.push('setup');
  }

  protected override _ReleaseResources(): void {
    super._ReleaseResources();
    calls.push('release');
  }

  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }
}

// The properties differ in where their values go. `value` and `size` become widget options of the
// same name, `readonly` becomes `readOnly` by its alias, and `autocomplete` and `rows` go to the
// inner input, `rows` as an attribute because an input has no such property. `typeText` calls the
// widget's `type`.
CustomElementBridge.register('test-field', {
  metadata: {
    properties: {
      value: { type: 'string', writeback: true },
      readonly: { type: 'boolean', value: false },
      size: { type: 'number', value: 1 },
      limits: { type: 'object', properties: { low: { type: 'number' }, high: { type: 'number' } } },
      autocomplete: { type: 'string', extension: { _COPY_TO_INNER_ELEM: true } },
      rows: { type: 'number', extension: { _COPY_TO_INNER_ELEM: true, _ATTRIBUTE_ONLY: true } },
    },
    events: { kxBeforeFinish: {} },
    methods: { finish: {}, refresh: {}, typeText: { internalName: 'type' } },
    extension: {
      _WIDGET: Field,
      _INNER_ELEM: 'input',
      _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'tabindex'],
      _WATCHED_ATTRS: ['data-mark'],
      _ALIASED_PROPS: { readonly: 'readOnly' },
    },
  },
});

// The slot lies inside a paragraph, so a slotted field is moved away from where the markup put it.
Composite.register('test-frame', { view: '<p><kx-bind-slot></kx-bind-slot></p>', viewModel: class {}, metadata: {} });

const page = useTestPage();
const events: (readonly [name: string, detail: unknown])[] = [];

async function show(markup: string, properties: Record<string, unknown> = {}): Promise<BridgedElement> {
  const template = document.createElement('template');
  template.innerHTML = markup;
  // A template's content is inert and belongs to another document. Importing it upgrades the
  // registered tags, which the check below and setProperty() rely on.
  const element = document.importNode(template.content, true).firstElementChild;
  if (!(element instanceof BridgedElement)) throw new Error('The tag is not registered.');
  // Properties are set before the listeners are added and before the element is connected, so
  // `events` holds just what happens afterwards.
  for (const [name, value] of Object.entries(properties)) element.setProperty(name, value);
  for (const name of Object.keys(CustomElementUtils.getElementProperties(element))) {
    element.addEventListener(`${name}Changed`, (event) =>
      events.push([name, event instanceof CustomEvent && event.detail]),
    );
  }
  page.host.append(element);
  await page.settle();
  return element;
}

// Emptied in place, because the classes above and show() keep using the same arrays.
beforeEach(() => {
  events.length = 0;
  calls.length = 0;
});

const innerOf = (element: Element) => {
  const inner = element.firstElementChild;
  if (!(inner instanceof HTMLInputElement)) throw new Error('There is no input.');
  return inner;
};

describe('an element with a widget behind it', () => {
  it('moves attributes to the inner element, both initially and later', async () => {
    const element = await show('<test-field aria-label="Name" autocomplete="email" data-mark="a"></test-field>');
    const inner = innerOf(element);
    expect([inner.ariaLabel, inner.autocomplete, element.ariaLabel]).toEqual(['Name', 'email', null]);
    element.setAttribute('aria-label', 'First name');
    element.setAttribute('data-mark', 'b');
    expect([inner.ariaLabel, element.ariaLabel]).toEqual(['First name', null]);
    expect(CustomElementUtils.getElementState(element)?.getDescriptiveText()).toBe('First name');
    expect(calls).toEqual(['setup', 'data-mark: a > b']);
    // The outer element has given the attribute away, so removing it there has to be passed on to
    // the inner one.
    element.removeAttribute('aria-label');
    expect(inner.ariaLabel).toBeNull();
  });

  it('provides the metadata that it was registered with', async () => {
    const element = await show('<test-field></test-field>');
    expect(CustomElementBridge.getMetadata('TEST-FIELD')).toMatchObject({ events: { kxBeforeFinish: {} } });
    // Taken off the class, so these functions have to work without `this`.
    const { isKnownEvent, isKnownProperty, getPropertyForAlias } = CustomElementBridge;
    expect(['kxBeforeFinish', 'kxFinish'].map((type) => isKnownEvent(element, type))).toEqual([true, false]);
    expect(['rows', 'columns'].map((name) => isKnownProperty(element, name))).toEqual([true, false]);
    expect(['readOnly', 'size'].map((option) => getPropertyForAlias(element, option))).toEqual(['readonly', 'size']);
    // For an element that isn't bridged, no event is known and the name comes back unchanged.
    expect([isKnownEvent(page.host, 'click'), getPropertyForAlias(page.host, 'title')]).toEqual([false, 'title']);
  });

  it("passes its properties to the widget, under the names of the widget's options", async () => {
    // Attributes are text, so "4" has to become the number 4, and `limits.low` fills a member of
    // `limits`.
    const element = await show('<test-field size="4" limits.low="1"></test-field>', { readonly: true });
    const widget = getWidget(innerOf(element), Field);
    expect(widget?.option()).toMatchObject({ size: 4, limits: { low: 1 }, readOnly: true });
    expect(events).toEqual([]);
    element.setProperty('readonly', false);
    element.setProperty('readonly', false);
    // A path changes one member, but the event is that of the whole `limits`, with the path in
    // `subproperty`.
    element.setProperty('limits.low', 2);
    expect([widget?.option('readOnly'), element.getProperty('limits')]).toEqual([false, { low: 2 }]);
    expect(events).toEqual([
      ['readonly', { value: false, previousValue: true, updatedFrom: 'external' }],
      [
        'limits',
        {
          value: { low: 2 },
          previousValue: { low: 1 },
          subproperty: { path: 'limits.low', value: 2, previousValue: 1 },
          updatedFrom: 'external',
        },
      ],
    ]);
    expect(() => element.setProperty('size', {})).toThrow('Expected a value of type number');
  });

  it('reports changes by the user, with the original event', async () => {
    const element = await show('<test-field></test-field>');
    const originalEvent = new Event('input');
    Reflect.get(element, 'typeText').call(element, 'abc', originalEvent);
    const change = { value: 'abc', previousValue: null, updatedFrom: 'internal', originalEvent };
    expect(events).toEqual([['value', change]]);
  });

  it('sets several properties at once, and restores the default of an unset one', async () => {
    const element = await show('<test-field size="4"></test-field>');
    element.setProperties({ size: 5, value: 'x', autocomplete: 'tel' });
    expect(innerOf(element).autocomplete).toBe('tel');
    // `autocomplete` is given last but reported first: the value for the inner element is applied
    // before the widget's options.
    expect(events.map(([name]) => name)).toEqual(['autocomplete', 'size', 'value']);
    events.length = 0;
    element.unset('size');
    // The event carries `undefined` as the new value, although reading the property afterwards
    // gives the default 1.
    expect(events).toEqual([['size', { value: undefined, previousValue: 5, updatedFrom: 'external' }]]);
    expect(element.getProperty('size')).toBe(1);
  });

  it.each<[string, (element: BridgedElement) => void]>([
    ['by itself', (element) => element.unset('size')],
    ['together with others', (element) => element.setProperties({ size: undefined, value: 'x' })],
  ])("restores the application's default when a value is unset: %s", async (_, unset) => {
    // 7 differs from the 1 in both the widget's defaults and the metadata, so the result shows
    // which default was used.
    const end = setDefaultOptions({ kxTestField: { size: createDynamicPropertyGetter(() => 7) } });
    const element = await show('<test-field size="4"></test-field>');
    unset(element);
    // The default is withdrawn before the check, so the element must have taken over the 7 by
    // then. This also keeps it out of the other tests.
    end();
    expect(element.getProperty('size')).toBe(7);
  });

  it('sets the other values when one has the wrong type', async () => {
    const element = await show('<test-field></test-field>');
    // `size` comes first and fails, yet `value` after it is set; the error has to wait until the
    // rest is done.
    expect(() => element.setProperties({ size: {}, value: 'x' })).toThrow('Expected a value of type number');
    expect(element.getProperty('value')).toBe('x');
  });

  it('reports a value as the inner element has converted it', async () => {
    const element = await show('<test-field></test-field>', { autocomplete: 'email' });
    element.setProperty('autocomplete', 'nonsense');
    element.setProperty('rows', 3);
    const [first, second] = events;
    // An input doesn't return an unknown `autocomplete` token when its property is read, and the
    // event reports what the input returns rather than 'nonsense'.
    expect(first).toEqual(['autocomplete', { value: '', previousValue: 'email', updatedFrom: 'external' }]);
    expect(second).toEqual(['rows', { value: 3, previousValue: null, updatedFrom: 'external' }]);
  });

  it('fires only events that it declares, and notices when one is canceled', async () => {
    const element = await show('<test-field></test-field>');
    const finish = () => Reflect.get(element, 'finish').call(element);
    expect(finish()).toBe(true);
    element.addEventListener('kxBeforeFinish', (event) => event.preventDefault());
    expect(finish()).toBe(false);
  });

  it('supports two-way bindings', async () => {
    const name = observable('Kim');
    const label = observable('Name');
    // The double braces bind in both directions and the double brackets one way; the colon
    // addresses an attribute, as `aria-label` isn't a property in the metadata.
    const view = compileView(
      HtmlUtils.stringToNodeArray('<test-field value="{{name}}" :aria-label="[[label]]"></test-field>'),
    ).copy();
    delete page.host.dataset.kxBindingProvider;
    const end = view.bind({ $data: { name, label } });
    page.host.append(view.content);
    await page.settle();
    const element = page.host.firstElementChild;
    if (!(element instanceof BridgedElement)) throw new Error('Nothing is shown.');
    expect([element.getProperty('value'), innerOf(element).ariaLabel]).toEqual(['Kim', 'Name']);
    Reflect.get(element, 'typeText').call(element, 'Lee', new Event('input'));
    // The user's change has to be in the observable at once, whereas changes in the other
    // direction are awaited with settle().
    expect(name.value).toBe('Lee');
    name.value = 'Ann';
    label.value = 'First name';
    await page.settle();
    expect([element.getProperty('value'), innerOf(element).ariaLabel]).toEqual(['Ann', 'First name']);
    end();
  });

  it('throws if a method is called before the widget exists', () => {
    // The element isn't added to the page, so no widget has been created yet.
    const element = document.createElement('test-field');
    expect(() => Reflect.get(element, 'finish').call(element)).toThrow(
      'Cannot access methods before element is upgraded.',
    );
  });

  it('reports the focus of the inner element as its own', async () => {
    const element = await show('<test-field></test-field>');
    const received: string[] = [];
    // Focus events don't bubble, so these listeners on the outer element hear just what is fired
    // on it for its inner element.
    for (const type of ['focus', 'blur']) element.addEventListener(type, () => received.push(type));
    element.focus();
    expect(document.activeElement).toBe(innerOf(element));
    element.blur();
    expect(received).toEqual(['focus', 'blur']);
    const [later, other] = [document.createElement('button'), document.createElement('button')];
    element.append(later, other);
    other.focus();
    expect(received).toHaveLength(2);
    focusTarget = later;
    later.focus();
    // Reset before the blur, which has to be reported although `later` is no longer the focus
    // element, since its focus was reported.
    focusTarget = undefined;
    later.blur();
    expect(received).toEqual(['focus', 'blur', 'focus', 'blur']);
  });

  it('keeps its resources while it is only moved', async () => {
    const element = await show('<test-field></test-field>');
    calls.length = 0;
    // A move disconnects and connects in one go, so by the time the promise resolves there is
    // nothing to release.
    page.host.prepend(element);
    await Promise.resolve();
    expect(calls).toEqual([]);
    element.remove();
    // Waiting while the element is outside the page makes the removal count: the resources are
    // released, and set up again on return.
    await Promise.resolve();
    page.host.append(element);
    await Promise.resolve();
    expect(calls).toEqual(['release', 'setup']);
  });

  it('works in the slot of a composite, which moves it before it is complete', async () => {
    const frame = await show('<test-frame><test-field></test-field></test-frame>');
    const element = frame.querySelector('test-field');
    let isFocused = false;
    element?.addEventListener('focus', () => {
      isFocused = true;
    });
    element?.querySelector('input')?.focus();
    expect(isFocused).toBe(true);
    // Being moved into the slot must not leave the field with its resources released.
    expect(calls.at(-1)).toBe('setup');
  });

  it('keeps its widget when it is removed, because it may return', async () => {
    const element = await show('<test-field></test-field>');
    removeNode(element);
    expect(getWidget(innerOf(element), Field)).toBeInstanceOf(Field);
    expect(() => getWidget(innerOf(element), Field)?.destroy()).toThrow('destroy cannot be called on a custom element');
  });
});

interface LampProperties {
  colour: string;
  isOn: boolean;
}

/** Renders a lamp, whose color can change without redrawing. */
class Lamp {
  constructor(readonly context: DefinitionContext<LampProperties>) {}

  createDOM(): void {
    calls.push('create');
  }

  updateDOM(): void {
    const { colour, isOn } = this.context.props;
    calls.push(`draw ${colour} ${isOn}`);
  }

  /**
   * Returning true means that the change has been dealt with, so updateDOM() isn't called; for
   * `isOn` the lamp is drawn again.
   */
  handlePropertyChanged(path: string, value: unknown): boolean {
    if (path !== 'colour') return false;
    calls.push(`colour ${value}`);
    return true;
  }

  toggle(): boolean {
    const { props } = this.context;
    // A change through `props` is reported as 'internal' and draws the lamp before the caller gets
    // its result.
    props.isOn = !props.isOn;
    return props.isOn;
  }
}

CustomElementBridge.register('test-lamp', {
  metadata: {
    properties: { colour: { type: 'string', value: 'white' }, isOn: { type: 'boolean', writeback: true } },
    methods: { press: { internalName: 'toggle' } },
    extension: { _CONSTRUCTOR: Lamp },
  },
});

it('renders an element with the class that its metadata specifies', async () => {
  // The attribute `is-on` belongs to the property `isOn`, and its mere presence means true.
  const element = await show('<test-lamp is-on></test-lamp>');
  expect(calls).toEqual(['create', 'draw white true']);
  calls.length = 0;
  element.setProperty('colour', 'red');
  expect(Reflect.get(element, 'press').call(element)).toBe(false);
  // The new colour causes no drawing of its own; it shows up when toggling draws the lamp.
  expect(calls).toEqual(['colour red', 'draw red false']);
  expect(events).toEqual([
    ['colour', { value: 'red', previousValue: 'white', updatedFrom: 'external' }],
    ['isOn', { value: false, previousValue: true, updatedFrom: 'internal' }],
  ]);
  element.unset('colour');
  expect(element.getProperty('colour')).toBe('white');
});
