/*
 * Tests the ways in which components get templates rendered: through the template engine, through
 * renderer functions for items, by name, and for table cells. Before each test the host gets a
 * small list and a context with an observable name, and two string templates are registered that
 * the renderers look up. The last test is separate and covers the DOM patches for popups and
 * slots, without any templates.
 */
import { bindNodes, getTableRenderers, renderNamedTemplate, stringTemplates } from 'kxs/kxbinding';
import { BindingTemplateUtils } from 'kxs/kxbindingtemplateutils';
import 'kxs/kxcomponentcore';
import { Config } from 'kxs/kxconfig';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { KX_POPUP, KX_SLOT_REMOVE, patchPopupParent, patchSlotParent } from 'kxs/kxvdom-patch';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

describe('A template', () => {
  const page = useTestPage();
  let unbind: () => void;
  const name = observable('Kim');

  beforeEach(() => {
    delete page.host.dataset.kxBindingProvider;
    page.host.innerHTML = '<ul><li></li></ul>';
    unbind = bindNodes(page.host, { $data: { name } });
    stringTemplates.set('row', '<b><kx-bind-text value="[[$data]]"></kx-bind-text></b>');
    // Contains no element, only a space, which makes an item renderer ask the component not to
    // render the item.
    stringTemplates.set('empty', ' ');
  });

  afterEach(() => {
    unbind();
    // The templates and the name are shared by the tests, so changes must not carry over to the
    // next one.
    stringTemplates.clear();
    name.value = 'Kim';
  });

  it('is rendered by the engine that components use, and follows changes until the engine cleans it', async () => {
    const engine = await Config.__getTemplateEngine({ customElement: page.host });
    const template = document.createElement('template');
    template.innerHTML = '<b :title="[[name]]"><kx-bind-text value="[[item.key + row.key]]"></kx-bind-text></b>';
    template.setAttribute('data-kx-as', 'row');
    // The key is reachable as `item`, from the argument, and as `row`, from the template's own
    // attribute, so 4 + 4 shows 8.
    const [node] = engine.execute(page.host.children[0] ?? page.host, template, { key: 4 }, 'item', page.host);
    expect(page.host.lastElementChild?.outerHTML).toBe('<b title="Kim">8</b>');
    name.value = 'Lee';
    if (node) engine.clean(node);
    name.value = 'late';
    // The title stays at Lee: the change before `clean` got through, the one after it did not.
    expect(page.host.lastElementChild?.outerHTML).toBe('<b title="Lee">8</b>');
  });

  it('describes the properties of an element that is never created, and follows their changes', async () => {
    const engine = await Config.__getTemplateEngine({ customElement: page.host });
    const template = document.createElement('template');
    template.innerHTML = '<test-bar value="[[row.value]]" label.text="[[name]]" size="2" other="x"></test-bar>';
    const row = {};
    const written: unknown[] = [];
    // Turns `value` into an accessor backed by an observable. The assignment to `row` further down
    // therefore reaches both the subscriber and this callback.
    engine.defineTrackableProperty(row, 'value', 1, (value) => written.push(value));
    const number = { type: 'number' };
    const properties = { value: number, size: number, label: { properties: { text: { type: 'string' } } } };
    // Only `size` is changed here: the attribute text 2 becomes 20. The attribute `other` has no
    // metadata and is missing from the result.
    const validate = (path: readonly string[], value: unknown) => (path[0] === 'size' ? Number(value) * 10 : value);
    const described = { template, name: 'test-bar', properties, validate };
    const [component = page.host] = page.host.children;
    const bar = engine.resolveProperties(component, described, row, 'row');
    expect(bar.peek()).toEqual({ value: 1, size: 20, label: { text: 'Kim' } });
    const events: unknown[] = [];
    // The subscriber isn't called with the initial value, so one change leaves exactly one event.
    const unsubscribe = bar.subscribe((next) => events.push(next));
    Object.assign(row, { value: 5 });
    unsubscribe();
    expect([events, written]).toEqual([[{ value: 5, size: 20, label: { text: 'Kim' } }], [5]]);
  });

  it('is rendered in place for an item of a component, or returned if the component inserts the result itself', () => {
    const [componentElement = page.host] = page.host.children;
    const parentElement = componentElement.children[0] ?? page.host;
    const item = { componentElement, parentElement, data: 7 };
    // Without the second argument the content goes inside the `li`. With it, the `li` itself is
    // replaced.
    expect(BindingTemplateUtils.getRenderer('row')(item)).toBeUndefined();
    expect(componentElement.innerHTML).toBe('<li><b>7</b></li>');
    expect(BindingTemplateUtils.getRenderer('row', true)(item)).toBeUndefined();
    expect(componentElement.innerHTML).toBe('<b>7</b>');

    componentElement.className = 'kx-plxbase';
    // This class makes the renderer return the element instead of placing it. The item is copied
    // because the renderer defines extra properties on the object it receives.
    const result = BindingTemplateUtils.getRenderer('row')({ ...item });
    expect(result).toEqual({ insert: expect.objectContaining({ outerHTML: '<b>7</b>' }) });
    expect(BindingTemplateUtils.getRenderer('empty')({ ...item })).toEqual({ preventDefault: true });
    expect(() => BindingTemplateUtils.getRenderer('unknown')({ ...item })).toThrow('Template not found: "unknown"');
  });

  it('is rendered by name, and for the cells of a table', () => {
    // The first argument only selects the template. What is shown comes from the context, hence x
    // and not a.
    renderNamedTemplate('a', (data) => (data === 'a' ? 'row' : 'empty'), page.host, { $data: 'x' });
    expect(page.host.innerHTML).toBe('<b>x</b>');
    const [parentElement = page.host] = page.host.children;
    stringTemplates.set(
      'cell',
      '<i><kx-bind-text value="[[$columnIndex + $cellContext.parentElement.localName + $data]]"></kx-bind-text></i>',
    );
    // The `b` left by the step above serves as the cell and is replaced entirely. Column 2, its
    // tag name and row 5 join to 2b5.
    getTableRenderers({ $data: 'x' }, 'cell').cell({
      columnIndex: 2,
      cellContext: { parentElement },
      row: 5,
    });
    expect(page.host.innerHTML).toBe('<i>2b5</i>');
  });
});

it('a renderer finds an open popup in its original place, and returns slot nodes instead of removing them', () => {
  const parent = document.createElement('div');
  patchPopupParent(parent);
  expect(parent.firstChild).toBeNull();
  const [placeholder, popup, slotted] = ['i', 'b', 'u'].map((tag) => document.createElement(tag));
  // Three tags always give three elements, so this return is never taken; it only narrows the
  // types.
  if (!placeholder || !popup || !slotted) return;
  parent.append(placeholder, slotted);
  expect(parent.firstChild).toBe(placeholder);
  // The popup was never appended to the parent, yet `firstChild` now reports it in place of its
  // placeholder.
  Object.assign(placeholder, { [KX_POPUP]: popup });
  expect(parent.firstChild).toBe(popup);

  patchSlotParent(parent);
  let calls = 0;
  Object.assign(slotted, { [KX_SLOT_REMOVE]: () => calls++ });
  parent.removeChild(slotted);
  parent.removeChild(placeholder);
  // Removing the slotted node only called its callback, so it is still a child, while the
  // placeholder is really gone.
  expect([calls, [...parent.childNodes]]).toEqual([1, [slotted]]);
});
