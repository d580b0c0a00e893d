/*
 * Tests the base class of visualization widgets with a minimal bar chart that is registered as a
 * custom element. Items reach the chart directly or as rows of a data provider, and its render
 * method turns each into a rectangle as wide as the amount. The tests can therefore read the
 * result back from the widths in the page. Spies on the prototype of the chart tell a full render
 * from a mere change of the selection, and are restored after each test.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { createWidget, defineWidget, type OptionsOf, subtreeShown } from 'kxs/kxcomponentcore';
import { Context as PageContext } from 'kxs/kxcontext';
import { CustomElementBridge } from 'kxs/kxcustomelement';
import { anything, type ElementOf, element, list, number, oneOf, onlyBound, string } from 'kxs/kxelement';
import 'kxs/kxmenu';
import { observable, observableArray } from 'kxs/kxobservable';
import {
  type ChildStyleClasses,
  type DataConfigs,
  PlxBaseComponent,
  plxProperties,
  type RendererOption,
} from 'kxs/kxplx-base';
import {
  Agent,
  BaseComponent,
  BaseComponentDefaults,
  type BaseOptions,
  type Context,
  CustomContent,
  type EventCallback,
  EventManager,
  type Id,
  type Peer,
  Rect,
  Rectangle,
  SelectionHandler,
} from 'kxs/kxplx-toolkit';
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';

interface Amount {
  readonly id?: unknown;
  readonly amount: number;
}

interface BarsOptions extends BaseOptions {
  items?: readonly (Amount | undefined)[];
  renderer?: (context: object) => unknown;
  label?: string;
  labelStyle?: { color?: string };
}

/**
 * Links a rectangle to the id of its item. The selected state lives in the rectangle, so it's gone
 * when a render creates new ones, and has to be applied again.
 */
class Bar implements Peer {
  constructor(
    readonly node: Rect,
    readonly id: unknown,
  ) {}

  getId = () => this.id;
  isSelectable = () => true;
  isSelected = () => this.node.isSelected();
  setSelected = (isSelected: boolean) => {
    this.node.setSelected(isSelected);
  };
}

/** Draws a bar for each item, as wide as its amount. */
class Bars extends BaseComponent<BarsOptions> {
  protected override readonly Defaults = new BaseComponentDefaults<BarsOptions>({ mirel: {} });
  readonly #events: EventManager;
  readonly #custom: CustomContent;
  #bars: Bar[] = [];

  constructor(context: Context, callback: EventCallback) {
    super(context, callback);
    this.#events = new EventManager(context, callback, this);
    this.#events.addListeners(this);
    this.#events.setSelectionHandler(new SelectionHandler('m'));
    this.EventManager = this.#events;
    this.#custom = new CustomContent(context);
  }

  /**
   * A mere resize passes no options, so everything below reads this.Options instead of the
   * parameter.
   */
  override render(options?: BarsOptions, width = 0, height = 0): void {
    this.SetOptions(options);
    [this.Width, this.Height] = [width, height];
    this.removeChildren();
    // The place of a bar follows from the index in items: the second one starts at y = 10 and is 8
    // high. An undefined item, which stands for an invalid row, draws nothing but leaves its gap.
    this.#bars = (this.Options.items ?? []).flatMap((item, index) => {
      if (!item) return [];
      const node = new Rect(this.getCtx(), 0, index * 10, item.amount, 8);
      const bar = new Bar(node, item.id);
      node.setSelectable(true);
      this.#events.associate(node, bar);
      this.addChild(node);
      return [bar];
    });
    // Has to come after the bars are created, because select looks for the ids among them.
    this.select(this.Options.selection ?? []);
    // The same object is added again in each render, since removeChildren took it out together
    // with the bars.
    this.addChild(this.#custom);
    const { renderer } = this.Options;
    if (renderer) this.#custom.renderContent(renderer, {}, new Rectangle(0, 0, width, height));
    this.FinishRender(undefined, () => {});
  }

  /**
   * Used by render, and called on its own when nothing but the selection changes. It must work on
   * the existing bars without drawing them anew.
   */
  override select(selection: readonly Id[]): void {
    this.getSelectionHandler()?.processInitialSelections(selection, this.#bars);
  }
}

/**
 * The selection can be written back, which is how a click of the user gets into host.selection.
 * The value of "as" names the variable for a row in templates: with as="row", an expression can
 * use row.data.amount.
 */
const bars = element(
  'kx-test-bars',
  {
    ...plxProperties,
    data: anything(),
    items: anything(),
    selection: list(anything()).or([]).writeback(),
    label: string,
    labelStyle: onlyBound<{ color?: string }>(),
    renderer: onlyBound<(context: object) => unknown>(),
    as: string,
  },
  { slots: ['itemTemplate', 'rendererTemplate', 'contextMenu'] },
);
/**
 * Describes one item inside a template. The two permitted sizes give a test the means to produce
 * an invalid row.
 */
const bar = element('kx-test-bar', { amount: number, size: oneOf('small', 'large') });

class BarsWidget extends PlxBaseComponent<OptionsOf<typeof bars>, Bars> {
  static override readonly widgetName: string = 'kxTestBars';
  static override readonly defaults: object = bars.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): Bars {
    return new Bars(context, callback);
  }

  /**
   * Names the options whose values can arrive later, like the promise that one test assigns to
   * items.
   */
  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['items', 'data'] };
  }

  /**
   * Rows from "data" end up in "items", where render finds them. Without an itemTemplate they're
   * taken as they are, so the rows in these tests already have the fields of an item.
   */
  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    return { data: { templateName: 'itemTemplate', templateElementName: bar.tag, resultPath: 'items' } };
  }

  /**
   * A template in this slot takes the place of a renderer function, so render finds either of them
   * under the same option.
   */
  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [{ path: 'renderer', slot: 'rendererTemplate' }];
  }

  /**
   * Takes the text style that the page's CSS gives to this class as the basis of labelStyle.
   * Fields that the application sets itself win.
   */
  protected override _GetChildStyleClasses(): ChildStyleClasses {
    return { 'test-bars-label': { path: 'labelStyle', property: 'CSS_TEXT_PROPERTIES' } };
  }
}

defineWidget(bars, BarsWidget);
// Registered with metadata alone and without a widget, as the element only carries the values of
// an item and draws nothing.
CustomElementBridge.register(bar.tag, { metadata: bar.metadata });

declare global {
  interface HTMLElementTagNameMap {
    'kx-test-bars': ElementOf<typeof bars, BarsWidget>;
  }
}

const page = useTestPage();
/**
 * Finds rectangles at any depth, so those of a nested visualization are included, in document
 * order.
 */
const widths = (host: Element) => [...host.querySelectorAll('rect')].map((rect) => Number(rect.getAttribute('width')));
const isBusy = () => !PageContext.getPageContext().getBusyContext().isReady();
/**
 * Id and amount are equal, so a selection of [5] means the bar that is 5 wide.
 */
const rows = (...amounts: number[]) => amounts.map((amount) => ({ id: amount, amount }));

afterEach(() => {
  vi.restoreAllMocks();
});

it('updates the selection without redrawing, whether the user or the application changes it', async () => {
  const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3, 5) });
  const [render, select] = [vi.spyOn(Bars.prototype, 'render'), vi.spyOn(Bars.prototype, 'select')];
  const changes: unknown[] = [];
  host.addEventListener('selectionChanged', (event) =>
    changes.push(event instanceof CustomEvent && event.detail.value),
  );
  // Clicks the second bar, as the index starts at 0. No call of select is expected, because the
  // chart made this change itself and shows it already.
  page.find('rect', 1).dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect([host.selection, changes, select.mock.calls]).toEqual([[5], [[5]], []]);
  host.selection = [3];
  expect(select).toHaveBeenCalledExactlyOnceWith([3]);
  expect(render).not.toHaveBeenCalled();
  // With another option in the same change a full render is needed, and that applies the selection
  // as well.
  host.setProperties({ selection: [5], label: 'Amounts' });
  await page.settle();
  expect(render).toHaveBeenCalledOnce();
});

it("keeps a selection that the user makes while data is loading, and reports it as the user's change", async () => {
  const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3, 5) });
  // A placeholder until the executor below stores the real function. The executor runs during the
  // construction of the promise, so resolve is replaced before the click.
  let resolve = (_items: readonly Amount[]) => {};
  const origins: unknown[] = [];
  host.addEventListener('selectionChanged', (event) =>
    origins.push(event instanceof CustomEvent && event.detail.updatedFrom),
  );
  host.items = new Promise<readonly Amount[]>((done) => {
    resolve = done;
  });
  // The former bars are still there while the promise is pending, so the user can click one of
  // them.
  page.find('rect', 1).dispatchEvent(new MouseEvent('click', { bubbles: true }));
  const select = vi.spyOn(Bars.prototype, 'select');
  resolve(rows(3, 5, 7));
  await page.settle();
  // The render with the new items has to pass on [5], although the application never set a
  // selection.
  expect([select.mock.lastCall, origins]).toEqual([[[5]], ['internal']]);
});

it('tells the application for which item a long press opens the context menu', async () => {
  Agent.setTouchDevice(true);
  await page.show('<kx-test-bars><kx-menu slot="contextMenu"><kx-option>Call</kx-option></kx-menu></kx-test-bars>', {
    items: rows(30, 50),
  });
  const targets: unknown[] = [];
  page.find('kx-menu').addEventListener('kxBeforeOpen', (event) => {
    // The target of the original event is the only hint at the item, so it must be the pressed
    // rectangle and not the chart around it.
    if (event instanceof CustomEvent) targets.push(event.detail.originalEvent.target);
    // Keeps the menu closed; the test needs only the event.
    event.preventDefault();
  });
  // Lets the 500 ms of the long press pass at once. Both the timers and the touch setting are put
  // back before the assertion, so a failing one can't leave them changed for later tests.
  vi.useFakeTimers();
  const bar = page.find('rect', 1);
  const finger = putFingerDown(bar);
  vi.advanceTimersByTime(500);
  finger.lift();
  vi.useRealTimers();
  Agent.setTouchDevice(false);
  expect(targets).toEqual([bar]);
});

it('redraws when a change listener writes other options', async () => {
  const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3, 5) });
  host.addEventListener('selectionChanged', () => {
    // Written while the click is still being handled. The change must not get lost as if it were
    // part of the chart's own selection change.
    host.items = rows(7);
  });
  page.find('rect').dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await page.settle();
  expect(widths(host)).toEqual([7]);
});

it("draws a hidden element when it becomes visible, and isn't busy until then", async () => {
  page.host.hidden = true;
  const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3) });
  // That page.show has resolved at all, with nothing drawn, shows that the hidden element doesn't
  // keep the page waiting.
  expect(widths(host)).toEqual([]);
  page.host.hidden = false;
  // Changing the hidden property alone isn't what the test relies on; this call tells the
  // components below the host that they can be seen again.
  subtreeShown(page.host);
  await page.settle();
  expect(widths(host)).toEqual([3]);
});

it.each(['on', 'off'] as const)(
  'shows changes that were made while a style hid the element, with trackResize "%s"',
  async (trackResize) => {
    // In contrast to the test above, nothing calls subtreeShown, so the widget has to notice by
    // itself that it's visible. It must do so with trackResize "off" too, where changes of the
    // size are otherwise ignored.
    const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3), trackResize });
    page.host.style.display = 'none';
    host.items = rows(4);
    await page.settle();
    page.host.style.display = '';
    await expect.poll(() => widths(host)).toEqual([4]);
  },
);

it('shows changes that were made while a style hid the element for less than a frame', async () => {
  const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3) });
  page.host.style.display = 'none';
  host.items = rows(4);
  // Shown again in the same task, before the browser lays out a frame. An observer of the size
  // would find no difference, so the update can't depend on one.
  page.host.style.display = '';
  await expect.poll(() => widths(host)).toEqual([4]);
});

it('redraws at a new size only if it tracks its size', async () => {
  const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3) });
  const render = vi.spyOn(Bars.prototype, 'render');
  host.style.width = '120px';
  // The options are undefined because only the size differs from the previous render.
  await expect.poll(() => render.mock.lastCall).toEqual([undefined, 120, 150]);
  host.trackResize = 'off';
  host.style.width = '80px';
  // With tracking off, the new width has no effect until another option causes a render, which
  // then measures 80. That makes two renders: one for 120 pixels and one for the label.
  host.label = 'Amounts';
  await expect.poll(() => render.mock.lastCall?.[1]).toBe(80);
  expect(render).toHaveBeenCalledTimes(2);
});

it("takes the text style from the theme if the application doesn't set it", async () => {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync('.test-bars-label { color: rgb(1, 2, 3); font-size: 0.75rem; }');
  document.adoptedStyleSheets.push(sheet);
  // The document is shared with the tests that follow, so the style sheet and the font size have
  // to be taken back even if an assertion fails.
  onTestFinished(() => {
    document.adoptedStyleSheets.pop();
    document.documentElement.style.fontSize = '';
  });
  const render = vi.spyOn(Bars.prototype, 'render');
  const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3) });
  const getLabelStyle = () => render.mock.lastCall?.[0]?.labelStyle;
  // Lengths arrive in pixels: 0.75rem of the usual 16px is 12px. Doubling the font size of the
  // root gives 24px in the last step, without any change to the element itself.
  expect(getLabelStyle()).toEqual({ color: 'rgb(1, 2, 3)', fontSize: '12px' });
  host.labelStyle = { color: 'red' };
  await page.settle();
  // Only the color is replaced; the font size still comes from the style sheet.
  expect(getLabelStyle()).toEqual({ color: 'red', fontSize: '12px' });
  // The user enlarges the text of the page.
  document.documentElement.style.fontSize = '200%';
  await expect.poll(getLabelStyle).toEqual({ color: 'red', fontSize: '24px' });
});

describe('rows of a data provider', () => {
  const createSource = () => {
    const items = observableArray(rows(1, 2, 3, 4, 5, 6));
    return { items, provider: new ArrayDataProvider(items, { keyAttributes: 'id' }) };
  };

  it('are fetched once for consecutive renders, and then kept up to date', async () => {
    const { items, provider } = createSource();
    const fetch = vi.spyOn(provider, 'fetchFirst');
    const host = await page.show('<kx-test-bars></kx-test-bars>', { data: provider, label: 'First' });
    host.label = 'Second';
    await page.settle();
    expect([widths(host), fetch.mock.calls.length]).toEqual([[1, 2, 3, 4, 5, 6], 1]);
    // Removes 3 and 6 and adds 7. The number of fetchFirst calls has to stay at 1, so the stored
    // rows are changed instead of being loaded again.
    items.value = rows(1, 2, 4, 5, 7);
    // Busy immediately after the change, so that code waiting for the page doesn't go on with the
    // old bars.
    expect(isBusy()).toBe(true);
    await page.settle();
    expect([widths(host), fetch.mock.calls.length]).toEqual([[1, 2, 4, 5, 7], 1]);
  });

  it('are always those of the current provider, never of a previous one', async () => {
    const [first, second] = [createSource(), createSource()];
    const host = await page.show('<kx-test-bars></kx-test-bars>', { data: first.provider });
    // Changed before the chart knows this provider, so that 9 can only come from reading it after
    // the switch.
    second.items.value = rows(9);
    // Requests the rows of the first provider again.
    host.label = 'Second';
    host.data = second.provider;
    // The first provider changes after it was replaced. Neither this 8 nor the rows requested for
    // the label may appear, in whatever order the work is finished.
    first.items.value = rows(8);
    await page.settle();
    expect(widths(host)).toEqual([9]);
  });

  it("log an error if they can't be fetched, and the element is ready without them", async () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const { provider } = createSource();
    // Throws directly instead of returning an iterator that rejects, so this kind of failure has
    // to be caught as well.
    vi.spyOn(provider, 'fetchFirst').mockImplementation(() => {
      throw new Error('No network');
    });
    const host = await page.show('<kx-test-bars></kx-test-bars>', { data: provider });
    expect([widths(host), log.mock.calls.length]).toEqual([[], 1]);
  });

  it('are converted to items by a template after each change, except for invalid rows', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const factor = observable(1);
    // The row with key 3 gets a size that the metadata doesn't list. It's left out, and 1, 2, 4, 5
    // and 6 remain.
    const size = "row.key === 3 ? 'huge' : 'small'";
    const item = `<kx-test-bar amount="[[row.data.amount * factor.value]]" size="[[${size}]]"></kx-test-bar>`;
    const template = `<template slot="itemTemplate">${item}</template>`;
    await page.bind(`<kx-test-bars data="[[provider]]" as="row">${template}</kx-test-bars>`, {
      factor,
      provider: createSource().provider,
    });
    const host = page.find('kx-test-bars');
    expect(widths(host)).toEqual([1, 2, 4, 5, 6]);
    // No row changes here, only a value that the template reads. The items still have to be made
    // anew, each ten times as wide.
    factor.value = 10;
    await page.settle();
    expect(widths(host)).toEqual([10, 20, 40, 50, 60]);
  });
});

it('releases everything when the element leaves the page, and redraws when it returns', async () => {
  const items = observableArray(rows(3));
  const provider = new ArrayDataProvider(items, { keyAttributes: 'id' });
  const addListener = vi.spyOn(provider, 'addEventListener');
  const removeListener = vi.spyOn(provider, 'removeEventListener');
  const host = await page.show('<kx-test-bars></kx-test-bars>', { data: provider });
  // Appending an element that is already in the page removes and inserts it in one step. This must
  // not count as leaving, so the listeners stay.
  page.host.append(host);
  await page.settle();
  expect(removeListener).not.toHaveBeenCalled();
  host.remove();
  await page.settle();
  // The two listeners are those for "refresh" and "mutate". Each one added has to be removed
  // again.
  expect([host.children.length, addListener.mock.calls.length, removeListener.mock.calls.length]).toEqual([0, 2, 2]);
  // Nobody listens at this moment, so the new amount can only show up if the rows are fetched
  // again on return.
  items.value = rows(4);
  page.host.append(host);
  await page.settle();
  expect(widths(host)).toEqual([4]);
});

it('redraws a nested visualization together with the outer one, without duplicates', async () => {
  const renderer = vi.fn((context: object) => {
    // DrawingArea looks for _plxcontext on the parent element. The holder provides it, and must
    // contain the inner element before the widget is created, or the inner chart would get a
    // drawing of its own.
    const holder = Object.assign(document.createElement('div'), { _plxcontext: Reflect.get(context, '_plxcontext') });
    const inner = document.createElement('div');
    holder.append(inner);
    createWidget(BarsWidget, inner, { items: rows(70) });
    return { insert: inner };
  });
  const host = await page.show('<kx-test-bars></kx-test-bars>', { items: rows(3), renderer });
  expect(widths(host)).toEqual([3, 70]);
  for (const label of ['a', 'b', 'c']) {
    host.label = label;
    await page.settle();
  }
  // One call for the first render and one for each of the three labels. The inner bar of 70 is
  // still there just once, so each render has replaced the former content.
  expect([widths(host), renderer.mock.calls.length]).toEqual([[3, 70], 4]);
});

it('shows a template of the application only once after several renders', async () => {
  const template = '<template slot="rendererTemplate"><b><kx-bind-text value="[[name]]"></kx-bind-text></b></template>';
  await page.bind(`<kx-test-bars items="[[items]]">${template}</kx-test-bars>`, { name: 'Quota', items: rows(3) });
  const host = page.find('kx-test-bars');
  for (let at = 0; at < 3; at++) {
    host.label = String(at);
    await page.settle();
  }
  // Content left over from an earlier render would show up here as a second "Quota".
  expect([...host.querySelectorAll('b')].map((each) => each.textContent)).toEqual(['Quota']);
});
