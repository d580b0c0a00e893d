/*
 * Runs templates inside a component's tree and through the template engine in a real page, and
 * compares the visible text after each change. The first test binds markup to the rows of a list,
 * the second replaces the markup with a `render` function, and the third draws with `execute` and
 * `executeFragment` directly. The observables below are shared and aren't reset, so the later
 * tests set `mark` before they draw.
 */
import 'kxs/kxcomponentcore';
import { Composite } from 'kxs/kxcomposite';
import { Config } from 'kxs/kxconfig';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { customElement, Root } from 'kxs/kxvcomponent';
import { cleanupTemplateCache, execute, executeFragment } from 'kxs/kxvcomponent-template';
import { Component, type ComponentChildren, createElement as h, render } from 'preact';
import { describe, expect, it } from 'vitest';

interface ListProps {
  rows?: readonly { readonly id: number; readonly name: string }[];
  item?: (data: unknown) => ComponentChildren;
}

/**
 * Grows with every call of `List.render`, so that a test can tell an update inside a template from
 * a new rendering of the component.
 */
let renderings = 0;

class List extends Component<ListProps> {
  static readonly metadata = { properties: { rows: { type: 'Array<object>' } }, slots: { item: { data: {} } } };

  override render() {
    renderings += 1;
    const { rows = [], item } = this.props;
    // The key ties a paragraph to its row. Without it, reordered rows would reuse paragraphs by
    // position, and the check for the same `b` elements would fail.
    return h(
      Root,
      null,
      rows.map((data) => h('p', { key: data.id }, item?.({ data, key: data.id }))),
    );
  }
}

customElement('test-vdom-list')(List);

const mark = observable('!');
const isOpen = observable(true);
const rows = observable([
  { id: 1, name: 'Ann' },
  { id: 2, name: 'Bob' },
]);

// The whitespace between tags is removed because the test compares the whole text of the page.
// `row` and `$current` both refer to the data that `List` passes to `item`, while `mark` and
// `isOpen` come from the view model of the page.
Composite.register('test-vdom-page', {
  view: `<test-vdom-list rows="[[rows]]"><template slot="item" data-kx-as="row">
    <b :id="[['row' + $current.key]]"><kx-bind-text value="[[row.data.name + mark.value]]"></kx-bind-text></b>
    <kx-bind-if test="[[isOpen]]"><i><kx-bind-text value="[[$current.key]]"></kx-bind-text></i></kx-bind-if>
  </template></test-vdom-list>`.replace(/>\s+</g, '><'),
  viewModel: { rows, mark, isOpen },
  metadata: {},
});

describe('a template in an element of a component', () => {
  const page = useTestPage();

  it('is bound to its data and its context, and updates when either changes', async () => {
    page.host.innerHTML = '<test-vdom-page></test-vdom-page>';
    await page.settle();
    expect(page.host.textContent).toBe('Ann!1Bob!2');
    const names = [...page.host.querySelectorAll('b')];

    renderings = 0;
    // Both observables are read by expressions in the template and not by `List`, so the text
    // changes while the count stays 0.
    mark.value = '?';
    isOpen.value = false;
    await page.settle();
    expect([page.host.textContent, renderings]).toEqual(['Ann?Bob?', 0]);

    rows.value = [
      { id: 3, name: 'Cem' },
      { id: 2, name: 'Bea' },
      { id: 1, name: 'Ann' },
    ];
    isOpen.value = true;
    await page.settle();
    expect([page.host.textContent, renderings]).toEqual(['Cem?3Bea?2Ann?1', 1]);
    // The elements were [b1, b2]. The new order of ids is 3, 2, 1, so without the new first
    // element the page has [b2, b1], which is the old list reversed.
    expect([...page.host.querySelectorAll('b')].slice(1)).toEqual(names.reverse());
  });

  it('can have a render function instead of markup, in any component', async () => {
    page.host.innerHTML = '<test-vdom-list><template slot="item">unused</template></test-vdom-list>';
    const list = page.host.querySelector('test-vdom-list');
    const template = Object.assign(page.host.querySelector('template') ?? document.createElement('template'), {
      // Reading `mark` while rendering is what makes the result depend on it, so a later change of
      // `mark` has to show up without a new call from the list.
      render: (data: { key?: number }): ComponentChildren => `${data.key}${mark.value}`,
    });
    Object.assign(list ?? {}, { rows: [{ id: 1, name: 'Ann' }] });
    mark.value = '!';
    await page.settle();
    expect(list?.textContent).toBe('1!');

    const engine = await Config.__getTemplateEngine({ customElement: page.host });
    // The returned nodes are moved into the page, and "end" marks their position. Later renderings
    // have to put their nodes in front of it.
    page.host.append(...engine.execute(page.host, template, { key: 5 }), 'end');
    mark.value = '?';
    await page.settle();
    expect(page.host.textContent).toBe('1?5?end');
    // An empty result leaves no visible text, but the place has to be remembered: the next
    // function's "5new" is expected before "end" again.
    template.render = () => null;
    await page.settle();
    expect(page.host.textContent).toBe('end');
    template.render = ({ key }) => [h('b', null, key), 'new'];
    await page.settle();
    expect(page.host.textContent).toBe('1new5newend');
    // Cleaning ends what the engine has rendered, "5new". The list's own "1new" belongs to another
    // tree and stays.
    engine.clean(page.host);
    expect(page.host.textContent).toBe('1newend');
  });

  it('shows a fragment, and reads a template again after its markup has changed', async () => {
    const template = document.createElement('template');
    template.innerHTML = '<b><kx-bind-text value="[[$current]]"></kx-bind-text></b>';
    const fragment = document.createElement('div');
    fragment.innerHTML = '<kx-bind-text value="[[name + mark.value]]"></kx-bind-text>';
    const draw = () =>
      render([execute(page.host, template, 'Ann'), executeFragment(null, fragment, { name: 'Bob', mark })], page.host);
    mark.value = '!';
    draw();
    // Changed after drawing and before the first check, so "Bob?" proves that the fragment's
    // expression is live and wasn't just evaluated once.
    mark.value = '?';
    expect(page.host.innerHTML).toBe('<b>Ann</b><div>Bob?</div>');
    template.innerHTML = template.innerHTML.replaceAll('b>', 'i>');
    // The template is still the same element, so its changed markup is picked up by clearing what
    // was cached for it. The next `draw` then shows `i` instead of `b`.
    cleanupTemplateCache(template);
    draw();
    expect(page.host.innerHTML).toBe('<i>Ann</i><div>Bob?</div>');
    render(null, page.host);
  });
});
