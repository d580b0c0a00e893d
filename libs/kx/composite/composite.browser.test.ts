/*
 * Runs real composites in a browser page and checks what can be observed from outside: text,
 * computed styles, events, sub-IDs and the order of view model callbacks. Two tags are registered
 * once for the whole module: a card with its own properties, and a frame that wraps a card and a
 * slot. The card's callbacks write to one shared list, which is emptied before each test of the
 * suite. The observables behind the frame are shared too, so a change to them outlives the test
 * that makes it.
 */
import { compileView } from 'kxs/kxbinding';
import { Composite, type ViewModelContext, type ViewModelPropertyChange } from 'kxs/kxcomposite';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable } from 'kxs/kxobservable';
import { PopupService } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it } from 'vitest';
import { CompositeElement } from './compositeElement.ts';

interface CardProperties {
  title: string;
  count: number;
  total: number;
  readonly options: { readonly colour?: string };
}

const steps: string[] = [];

class CardViewModel {
  greeting = '';
  readonly changes: ViewModelPropertyChange[] = [];

  constructor(readonly context: ViewModelContext<CardProperties>) {}

  /**
   * Waits once after being called, so the count of 0 that the first test expects shows that the
   * view isn't rendered until this promise settles.
   */
  async activated(): Promise<void> {
    await Promise.resolve();
    steps.push(`activated ${this.context.element.childElementCount}`);
  }

  /**
   * On the first call the heading is still unbound, so only the space between its two text
   * bindings is logged. `greeting` is a plain field, yet its new value is shown, because the view
   * is bound afterwards.
   */
  connected(): void {
    steps.push(`connected ${this.context.element.querySelector('h2')?.textContent}`);
    this.greeting = 'Hello';
  }

  disconnected(): void {
    steps.push('disconnected');
  }

  propertyChanged(change: ViewModelPropertyChange): void {
    this.changes.push(change);
  }

  /**
   * Writes through the context, which counts as an internal change, so `readOnly` doesn't stop it.
   * From 0, `add(2)` stores and returns 2.
   */
  add(amount: number): number {
    this.context.properties.total += amount;
    return this.context.properties.total;
  }
}

// Calling `increase` on an element runs the view model's `add`, because `internalName` redirects
// it. The unusual width of 321px is unlikely to come from other styles, so finding it shows that
// `css` was applied.
Composite.register('test-composite-card', {
  view:
    '<h2><kx-bind-text value="[[greeting]]"></kx-bind-text> <kx-bind-text value="[[$properties.title]]"></kx-bind-text></h2>' +
    '<p data-kx-subid="colour" :id="[[$uniqueId + \'-colour\']]"><kx-bind-text value="[[$properties.options.colour]]"></kx-bind-text></p>',
  viewModel: CardViewModel,
  css: 'test-composite-card { inline-size: 321px; display: block; }',
  metadata: {
    properties: {
      title: { type: 'string', value: 'nobody' },
      count: { type: 'number' },
      total: { type: 'number', readOnly: true, value: 0 },
      options: { type: 'object', value: { colour: 'red' }, properties: { colour: { type: 'string' } } },
    },
    methods: { add: {}, increase: { internalName: 'add' } },
  },
});

/**
 * Being outside the descriptor, these can be changed by a test while a frame is shown. `name`
 * stays 'Dan' after the test that sets it, so later tests can't count on 'Cid'.
 */
const isOpen = observable(true);
const name = observable('Cid');

Composite.register('test-composite-frame', {
  view:
    '<kx-bind-if test="[[isOpen]]"><test-composite-card data-kx-subid-map=\'{"colour":"card-colour"}\' ' +
    'title="{{name}}"></test-composite-card></kx-bind-if>' +
    '<footer data-kx-subid="foot"><kx-bind-slot></kx-bind-slot></footer>',
  // Shared by all elements.
  viewModel: { isOpen, name },
  metadata: { slots: { '': {} } },
});

describe('Composite', () => {
  const page = useTestPage();

  beforeEach(() => {
    steps.length = 0;
  });

  async function show(markup: string): Promise<HTMLElement> {
    page.host.innerHTML = markup;
    await page.settle();
    const element = page.host.firstElementChild;
    if (!(element instanceof HTMLElement)) throw new Error('The markup has no element.');
    return element;
  }

  it('calls "connected" after its view is rendered, and before the view is bound', async () => {
    const card = await show('<test-composite-card id="one" title="Ann"></test-composite-card>');
    expect(steps).toEqual(['activated 0', 'connected  ']);
    expect(card.textContent).toBe('Hello Annred');
    expect(card.querySelector('p')?.id).toBe('one-colour');
    expect(getComputedStyle(card).inlineSize).toBe('321px');
    // Both calls run their callbacks synchronously, so the test doesn't have to settle the page.
    // The heading has its text by now, because the rendered view is kept when the card leaves the
    // page.
    card.remove();
    page.host.append(card);
    expect(steps.slice(2)).toEqual(['disconnected', 'connected Hello Ann']);
  });

  it('stays connected when a popup that contains it opens and closes', async () => {
    const popup = await show('<section><test-composite-card></test-composite-card></section>');
    const before = steps.length;
    const options = { popup, launcher: page.host, layerSelectors: '', events: {} };
    PopupService.getInstance().open(options);
    PopupService.getInstance().close({ popup });
    expect([popup.parentElement, steps.slice(before)]).toEqual([page.host, []]);
  });

  it('stays connected when the list that contains it is reordered', async () => {
    const names = observable<readonly string[]>(['Ann', 'Bob', 'Cid']);
    const markup = `<kx-bind-for-each data="[[names]]"><template>
      <test-composite-card title="[[$current.data]]"></test-composite-card>
    </template></kx-bind-for-each>`;
    await page.bind(markup, { names });
    const before = steps.length;
    names.value = ['Cid', 'Bob', 'Ann'];
    expect([page.host.textContent, steps.slice(before)]).toEqual(['Hello CidredHello BobredHello Annred', []]);
    names.value = ['Cid', 'Ann'];
    expect(steps.slice(before)).toEqual(['disconnected']);
  });

  it('shows changed properties and fires change events', async () => {
    const card = await show('<test-composite-card></test-composite-card>');
    const events: unknown[] = [];
    card.addEventListener('totalChanged', (event) => events.push(event instanceof CustomEvent && event.detail));
    Object.assign(card, { title: 'Bob' });
    Reflect.get(card, 'setProperty').call(card, 'options.colour', 'blue');
    expect(Reflect.get(card, 'increase').call(card, 2)).toBe(2);
    await page.settle();
    expect(card.textContent).toBe('Hello Bobblue');
    expect(events).toEqual([{ value: 2, previousValue: 0, updatedFrom: 'internal' }]);
    expect(() => Object.assign(card, { total: 1 })).toThrow("Read-only property 'total' cannot be set.");
    // A new element gets the declared defaults.
    expect((await show('<test-composite-card></test-composite-card>')).textContent).toBe('Hello nobodyred');
  });

  it('stops updating nested composites when the view around them is removed', async () => {
    const frame = await show('<test-composite-frame><b>Ten</b> orders</test-composite-frame>');
    expect(frame.textContent).toBe('Hello CidredTen orders');
    name.value = 'Dan';
    await page.settle();
    const card = frame.querySelector('test-composite-card');
    expect(card?.querySelector('h2')?.textContent).toBe('Hello Dan');
    isOpen.value = false;
    expect(frame.textContent).toBe('Ten orders');
    // `card` still refers to the removed element. Its title changes, but its heading must keep the
    // last text it had in the page.
    Object.assign(card ?? {}, { title: 'Eve' });
    expect(card?.querySelector('h2')?.textContent).toBe('Hello Dan');
    // Restores the shared observable, since frames in later tests need their card.
    isOpen.value = true;
  });

  it('shows slotted text that is set later', async () => {
    const label = observable('');
    const markup = '<test-composite-frame><kx-bind-text value="[[label]]"></kx-bind-text></test-composite-frame>';
    const view = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
    // Binds before the frame is in the page, so the text belongs to the test's data and must keep
    // following `label` after the frame has taken it into its slot.
    const end = view.bind({ $data: { label } });
    delete page.host.dataset.kxBindingProvider;
    page.host.append(view.content);
    await page.settle();
    label.value = 'Late';
    await page.settle();
    expect(page.host.textContent).toContain('Late');
    end();
  });

  it('updates slotted conditions and lists inside the slot', async () => {
    const isShown = observable(false);
    const rows = observable<readonly string[]>([]);
    const markup =
      '<test-composite-frame><kx-bind-if test="[[isShown]]"><b>If</b></kx-bind-if><kx-bind-for-each data="[[rows]]">' +
      '<template><i :title="[[$current.data]]"></i></template></kx-bind-for-each></test-composite-frame>';
    const view = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
    const end = view.bind({ $data: { isShown, rows } });
    delete page.host.dataset.kxBindingProvider;
    page.host.append(view.content);
    await page.settle();
    const shown = () =>
      [...(page.host.querySelector('footer')?.children ?? [])].map(({ localName }) => localName).join(' ');
    // The rows build on each other in one view. From `b i`, hiding the condition and adding a list
    // item gives `i i`; showing it again and emptying the list gives `b`.
    for (const [value, list, expected] of [
      [true, ['a'], 'b i'],
      [false, ['a', 'b'], 'i i'],
      [true, [], 'b'],
    ] as const) {
      isShown.value = value;
      rows.value = list;
      expect(shown()).toBe(expected);
    }
    end();
  });

  it('finds nodes by their sub-IDs, including nodes of nested composites', async () => {
    page.host.innerHTML = '<test-composite-frame><b>Ten</b></test-composite-frame>';
    await page.settle();
    const frame = page.host.firstElementChild;
    if (!(frame instanceof CompositeElement)) throw new Error('The tag is not registered.');
    const colour = frame.querySelector('p');
    const cases = [
      [colour, 'card-colour'],
      [frame.querySelector('footer'), 'foot'],
    ] as const;
    // Checks both directions. For `card-colour`, the frame finds the map on the card, asks the
    // card for `colour` and gets its paragraph. On the way back, the card answers `colour` and the
    // map turns that into `card-colour`.
    for (const [node, subId] of cases) {
      expect(frame.getNodeBySubId({ subId })).toBe(node);
      expect(frame.getSubIdByNode(node?.firstChild ?? page.host)).toEqual({ subId });
    }
    expect(frame.getSubIdByNode(page.host)).toBe(null);
    expect(frame.getNodeBySubId({ subId: 'colour' })).toBe(null);
  });
});

// Both descriptors fail before the element is registered, so they can share a tag. In the second,
// the view is accepted because a promise has no own `promise` member, and `css` is what fails.
it.each([
  [{ view: '' }, "Cannot register composite 'test-composite-fault' without a View."],
  [
    { view: Promise.resolve(), css: { promise: 1 } },
    "The resource type for descriptor key 'css' is no longer supported.",
  ],
])('throws for the descriptor %s', (descriptor, message) => {
  expect(() => Reflect.apply(Composite.register, undefined, ['test-composite-fault', descriptor])).toThrow(message);
});
