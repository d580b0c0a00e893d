/*
 * Exercises the generic component functions in a real browser page. Probe widgets append each
 * notification they receive to the shared `events` log; a test builds markup, calls the subtree
 * functions on a part of it and compares the log with the exact expected order. The log is emptied
 * before each test, and again inside a test that checks several steps. Other tests check access to
 * options, methods and constructors, and the search for a node's owner, with the same probe as a
 * plain widget and as a custom element.
 */
import { compileView } from 'kxs/kxbinding';
import * as Components from 'kxs/kxcomponentcore';
import { Composite } from 'kxs/kxcomposite';
import { CustomElementBridge } from 'kxs/kxcustomelement';
import { PopupService } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { failures } from '../observable/index.ts';

const { BaseComponent, createWidget, subtreeAttached, subtreeHidden, subtreeShown } = Components;

/** Notifications that the widgets of a test have received, with the ids of their elements. */
const events: string[] = [];

/**
 * The overrides don't call the base methods. Creating a probe logs nothing by itself, so the
 * expected lists hold just what the subtree calls cause.
 */
class Probe extends BaseComponent {
  static override readonly widgetName: string = 'kxTestProbe';

  override _NotifyInitShown(): void {
    this.#note('first shown');
  }

  override _NotifyShown(): void {
    this.#note('shown');
  }

  override _NotifyHidden(): void {
    this.#note('hidden');
  }

  override _NotifyAttached(): void {
    this.#note('attached');
  }

  /**
   * Falls back to the id of the root element, because inside `test-probe` the widget sits on an
   * inner input without an id. "(marked)" shows that a subtree class was still on the element at
   * the time of the notification.
   */
  #note(what: string): void {
    const { id, className } = this.element;
    events.push(`${id || this._getRootElement().id}${className.includes('subtree') ? '(marked)' : ''} ${what}`);
  }
}

/**
 * A second widget class for an element that already has a probe, so that one element logs twice.
 */
class OtherProbe extends Probe {
  static override readonly widgetName = 'kxTestOtherProbe';
}

// `_INNER_ELEM` puts the widget on an input inside the custom element, so the widget's element and
// the element with the id differ.
CustomElementBridge.register('test-probe', {
  metadata: {
    properties: { disabled: { type: 'boolean' } },
    methods: { getNodeBySubId: {} },
    extension: { _WIDGET: Probe, _INNER_ELEM: 'input' },
  },
});

const page = useTestPage();

const find = (id: string): HTMLElement => {
  const element = document.getElementById(id);
  if (!element) throw new Error(`There is no ${id}.`);
  return element;
};

async function show(markup: string): Promise<void> {
  page.host.innerHTML = markup;
  for (const element of page.host.querySelectorAll<HTMLElement>('p')) createWidget(Probe, element, {});
  await page.settle();
}

// Empties the array in place, since the probes write to this same array.
beforeEach(() => {
  events.length = 0;
});

describe('showing and hiding a part of the page', () => {
  it('notifies the visible widgets in it, in document order', async () => {
    await show(`<p id="a"><p id="b"></p><div class="kx-subtree-hidden"><p id="c"></p></div>
      <p id="d" class="kx-pending-subtree-hidden"></p>`);
    // Paragraph "a" now has two widgets. The parser closes it when "b" begins, so the two are
    // siblings.
    createWidget(OtherProbe, find('a'), {});
    subtreeHidden(page.host);
    // The repeated call must add nothing: "b hidden" is expected once, and "a hidden" twice
    // because of its two widgets.
    subtreeHidden(page.host);
    // Has no effect while the host around it is still hidden.
    subtreeShown(find('a'));
    // "c" is missing because its parent was already hidden by class, whereas the pending class on
    // "d" doesn't exclude it.
    expect(events).toEqual(['a hidden', 'a hidden', 'b hidden', 'd(marked) hidden']);
    events.length = 0;
    subtreeShown(page.host, { initialRender: true });
    expect(events).toEqual(['a first shown', 'a first shown', 'b first shown', 'd(marked) first shown']);
    events.length = 0;
    // These widgets have had their first showing, so "b" now logs "shown" instead of "first
    // shown".
    subtreeHidden(find('b'));
    subtreeShown(find('b'));
    expect(events).toEqual(['b hidden', 'b shown']);
  });

  it('notifies the other widgets when one of them fails', async () => {
    await show('<p id="a"></p><p id="b"></p>');
    const report = vi.spyOn(failures, 'report').mockImplementation(() => {});
    const [widget] = Components.getWidgets(find('a'));
    const error = new Error('not now');
    if (widget) {
      // Shadows the method on this one instance. "a" precedes "b" in the document, so "b hidden"
      // proves that the walk continues after the error.
      widget._NotifyHidden = () => {
        throw error;
      };
    }
    subtreeHidden(page.host);
    expect(events).toEqual(['b hidden']);
    expect(report).toHaveBeenCalledExactlyOnceWith(error);
    report.mockRestore();
  });

  it('notifies no widgets outside the page', async () => {
    await show('<p id="a"></p>');
    const probe = find('a');
    probe.remove();
    subtreeHidden(probe);
    subtreeShown(probe);
    expect(events).toEqual([]);
    // Unlike showing and hiding, attaching notifies the widget even though its element is outside
    // the document.
    subtreeAttached(probe);
    expect(events).toEqual(['a attached']);
  });

  it('fills deferred elements', () => {
    const nodes = new DOMParser().parseFromString('<kx-defer><b>Late</b></kx-defer>', 'text/html').body.childNodes;
    const view = compileView(nodes).copy();
    const end = view.bind({ $data: {} });
    page.host.append(view.content);
    subtreeHidden(page.host);
    // The deferred content is absent until the first showing, and is there as soon as
    // `subtreeShown` returns, without settling the page.
    expect(page.host.textContent).toBe('');
    subtreeShown(page.host);
    expect(page.host.textContent).toBe('Late');
    end();
  });

  it('skips the content of elements that are still being created', async () => {
    let finish = () => {};
    // The executor runs at once, so `finish` already resolves the promise when the composite
    // starts to wait for it in `activated`.
    const waiting = new Promise<void>((resolve) => {
      finish = resolve;
    });
    Composite.register('test-slow-frame', {
      view: '<kx-bind-slot></kx-bind-slot>',
      viewModel: { activated: () => waiting },
      metadata: { slots: { '': {} } },
    });
    page.host.innerHTML = '<test-slow-frame><p id="a"></p></test-slow-frame>';
    createWidget(Probe, find('a'), {});
    subtreeShown(page.host);
    expect(events).toEqual([]);
    finish();
    await page.settle();
    subtreeShown(page.host);
    // Exactly one notification arrives once creation has finished; the earlier call left none
    // behind.
    expect(events).toEqual(['a shown']);
  });
});

describe('a component', () => {
  it('has the same interface as a custom element and as a plain widget', async () => {
    await show('<test-probe id="a"></test-probe><p id="b"></p><i id="c"></i>');
    for (const element of [find('a'), find('b')]) {
      Components.setComponentOption(element, 'disabled', true);
      expect(Components.getComponentOption(element, 'disabled')).toBe(true);
    }
    // An object, the same as JSON, broken JSON and an element that doesn't exist. The last two
    // give null instead of an error.
    const locators = [{ element: '#a' }, '{"element":"#b"}', '{"element":', { element: '#c-not-there' }];
    expect(locators.map((locator) => Components.Test.domNodeForLocator(locator))).toEqual([
      find('a').firstChild,
      find('b'),
      null,
      null,
    ]);
    // A missing method is tolerated on a component, but an element without a component throws.
    expect(Components.callComponentMethod(find('a'), 'missing')).toBe(undefined);
    expect(() => Components.callComponentMethod(find('c'), 'refresh')).toThrow('node is not a component element');
    const inner = find('a').firstElementChild ?? page.host;
    expect(Components.__GetWidgetConstructor(inner, 'kxTestProbe')?.('instance')).toBeInstanceOf(Probe);
    expect([Components.getWidgetConstructor(find('a')), Components.__GetWidgetConstructor(inner, 'other')]).toEqual([
      null,
      null,
    ]);
  });

  it('is found from the nodes that belong to it, even in an open popup', async () => {
    await show(`<test-probe id="a"></test-probe><p id="b"><span class="kx-component" id="wrapper"><i></i></span></p>
      <div id="popup" data-kx-internal><u></u></div>`);
    const owner = (selector: string) => Components.getComponentElementByNode(document.querySelector(selector))?.id;
    // Moved by script, because the parser would close the paragraph at a `div` in the markup.
    find('b').append(find('popup'));
    const service = PopupService.getInstance();
    service.open({ popup: find('popup'), launcher: find('b'), events: {}, layerSelectors: 'kx-popup-layer' });
    expect(find('b').contains(find('popup'))).toBe(false);
    // The search from `u` passes over the popup, which is marked internal, and continues at the
    // place it was opened from, giving "b". The wrapper contains no widget element, so its parent
    // "b" is found.
    expect(['#a input', '#wrapper', '#popup u', '#popup', 'body'].map(owner)).toEqual(['a', 'b', 'b', 'b', undefined]);
    service.close({ popup: find('popup') });
  });
});

// Having the property is enough: `fetchFirst` counts even when it is null. A null value is
// accepted and matches neither kind.
it.each([
  [{ fetchFirst: null }, true, false],
  [{ getChildDataProvider: () => null }, false, true],
  [null, false, false],
])('recognizes data providers by their methods: %o', (value, isProvider, isTree) => {
  const { isDataProvider, isTreeDataProvider } = Components.DataProviderFeatureChecker;
  expect([isDataProvider(value), isTreeDataProvider(value)]).toEqual([isProvider, isTree]);
});
