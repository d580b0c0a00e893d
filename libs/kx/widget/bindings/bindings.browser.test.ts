/*
 * Checks how `data-bind` attributes create widgets and connect their options with observable data.
 * Each test passes markup and data to `bind`, which shows and binds them, and then inspects the
 * widget through `optionOf` or `getWidgets`. Further tests extend the bindings with a
 * postprocessor, a custom `ComponentBinding` and a context menu. Functions that end the bindings
 * collect in `ends` and run after each test.
 */
import { bindNodes, ComponentBinding } from 'kxs/kxbinding';
import { addPostprocessor, getBindingsString } from 'kxs/kxbindingshared';
import { __GetWidgetConstructor, BaseComponent, createWidget, getWidgets } from 'kxs/kxcomponentcore';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxcollapsible';
import 'kxs/kxfilmstrip';
import { afterEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Logger } from '../../kernel/logger.ts';

const page = useTestPage();
const ends: (() => void)[] = [];
afterEach(() => {
  for (const end of ends.splice(0)) end();
});

/**
 * Replaces the page's content and returns its first element. The function that ends the binding is
 * stored before the element is checked, so it also runs if the check throws.
 */
function bind(markup: string, $data: object): HTMLElement {
  page.host.innerHTML = markup;
  ends.push(bindNodes(page.host, { $data }));
  const [element] = page.host.children;
  if (!(element instanceof HTMLElement)) throw new Error('Nothing is shown');
  return element;
}

/**
 * Looks the widget up at each call, because a binding can replace it. The result is undefined if
 * the element has no widget.
 */
const optionOf = (element: Element, ...parameters: readonly unknown[]) =>
  __GetWidgetConstructor(element)?.('option', ...parameters);

it('creates the widget that a view specifies, and binds its options in both directions', async () => {
  const data = { name: observable('kxCollapsible'), isOpen: observable(false) };
  const options = '{component: name, expanded: isOpen}';
  const element = bind(`<div data-bind="kxComponent: ${options}"><h3>Notes</h3><p>Text</p></div>`, data);
  expect([getWidgets(element)[0]?.widgetName, optionOf(element, 'expanded')]).toEqual(['kxCollapsible', false]);
  data.isOpen.value = true;
  // Changes of the data reach the widget with a delay, so the test has to poll. The opposite
  // direction below is checked at once.
  await expect.poll(() => optionOf(element, 'expanded')).toBe(true);
  // The widget's own change isn't passed back to the widget.
  optionOf(element, 'expanded', false, { _context: { writeback: true } });
  expect(data.isOpen.value).toBe(false);
  // A new component name replaces the widget on the same element, so a single name remains.
  data.name.value = 'kxFilmStrip';
  expect(getWidgets(element).map(({ widgetName }) => widgetName)).toEqual(['kxFilmStrip']);
});

it.each([
  ["'text'", 'kxComponent binding should evaluate to an object'],
  ['{expanded: true}', 'component attribute is required for the kxComponent binding'],
  ["{component: 'kxNone'}", 'Component %s is not found'],
])('logs an error for the invalid kxComponent binding %s', (value, message) => {
  const errors: unknown[] = [];
  const writer = Logger.option('writer');
  // Keeps just the first argument of a message, which is why `%s` is still unfilled in the
  // expected text.
  Logger.option('writer', { error: (text) => errors.push(text) });
  bind(`<div data-bind="kxComponent: ${value}"></div>`, {});
  Logger.option('writer', writer);
  expect(errors).toEqual([message]);
});

it('uses bindings that the application adds to those of a view', () => {
  const isFolding = (node: Node) => node instanceof Element && node.matches('.test-folding');
  addPostprocessor({
    // Without this, an element that has no `data-bind` would count as unbound. The class check
    // leaves other elements as they are.
    nodeHasBindings: (node, hasBindings) => hasBindings || isFolding(node),
    getBindingAccessors: (node, { $data }, accessors) =>
      isFolding(node)
        ? { ...accessors, kxComponent: () => ({ component: 'kxCollapsible', ...Object($data) }) }
        : accessors,
  });
  // Both elements get the same data, but the view of the second doesn't mention `expanded`, so its
  // widget keeps false. The second `bind` takes the first element out of the page, yet its widget
  // can still be read.
  const [fromProcessor, fromView] = [
    'class="test-folding"',
    'data-bind="kxComponent: {component: \'kxCollapsible\'}"',
  ].map((attributes) => bind(`<div ${attributes}><h3>Notes</h3><p>Text</p></div>`, { expanded: true }));
  expect([fromProcessor, fromView].map((element) => element && optionOf(element, 'expanded'))).toEqual([true, false]);
  expect(fromView && getBindingsString(fromView)).toBe("kxComponent: {component: 'kxCollapsible'}");
});

it('lets the application convert options of a view, and prefers conversions for the specific widget', () => {
  const log: string[] = [];
  const binding = new ComponentBinding({ componentName: 'kxCollapsible', beforeDestroy: () => log.push('destroyed') });
  binding.manage({ attributes: ['state', 'look'], init: (name) => ({ [name]: 'any' }) });
  // Both conversions cover `state`. The one for `kxCollapsible` wins and turns 'open' into
  // `expanded: true`.
  binding.manage({ attributes: ['state'], init: (_name, value) => ({ expanded: value === 'open' }) }, 'kxCollapsible');
  // Makes the name usable in views, so it has to come before `bind`.
  binding.register('testCollapsible');
  const element = bind(`<div data-bind="testCollapsible: {state: 'open'}"><h3>Notes</h3><p>Text</p></div>`, {});
  expect(optionOf(element, 'expanded')).toBe(true);
  getWidgets(element)[0]?.destroy();
  expect(log).toEqual(['destroyed']);
});

it('opens a menu of the page on any element', async () => {
  const opened: unknown[] = [];
  // Logs its own id and the element it was opened for instead of showing anything.
  class TestMenu extends BaseComponent {
    static override readonly widgetName = 'kxMenu';
    open(_event: Event, { launcher }: { launcher: Element }): void {
      opened.push([this.element.id, launcher.localName]);
    }
  }
  const selector = observable('#first');
  const card = bind(
    '<p tabindex="0" data-bind="kxContextMenu: selector">Card</p><i id="first"></i><i id="second"></i>',
    {
      selector,
    },
  );
  // The menus are created after the binding, which therefore has to find them when a menu is
  // requested.
  for (const menu of page.host.querySelectorAll('i')) createWidget(TestMenu, menu, {});
  card.addEventListener('contextmenu', (event) => setTimeout(() => event.preventDefault()));
  // The key press goes to the focused element, and `tabindex` lets the paragraph take the focus.
  card.focus();
  await userEvent.keyboard('{ContextMenu}');
  // The next request follows the new selector without another `bind`.
  selector.value = '#second';
  await userEvent.click(card, { button: 'right' });
  expect(opened).toEqual([
    ['first', 'p'],
    ['second', 'p'],
  ]);
});
