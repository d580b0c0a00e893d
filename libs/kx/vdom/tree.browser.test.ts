/*
 * Renders components that are also custom elements in two ways: as components within a Preact
 * tree, and by their tag name, where the surrounding tree just sees an element. The tests check
 * who owns classes, properties and content in both cases. They draw repeatedly into the same host
 * and compare the elements before and after.
 */
import { CustomElementUtils } from 'kxs/kxcustomelement-utils';
import { useTestPage } from 'kxs/kxtestpage';
import { customElement, Root, registerCustomElement } from 'kxs/kxvcomponent';
import { Remounter } from 'kxs/kxvcomponent-remounter';
import { Component, type ComponentChildren, createElement as h, render } from 'preact';
import { afterEach, describe, expect, it } from 'vitest';

interface BadgeProps {
  text?: string;
  size?: string;
  class?: string;
  id?: string;
  children?: ComponentChildren;
}

const metadata = {
  properties: { text: { type: 'string' }, size: { type: 'string' } },
  slots: { '': {} },
  methods: { read: {} },
};

class Badge extends Component<BadgeProps> {
  static readonly metadata = metadata;
  static readonly defaultProps = { size: 'small' };

  read(): string {
    return `${this.props.text}`;
  }

  override render() {
    const { text, size, children } = this.props;
    return h(Root, { class: `badge ${size}` }, text, children);
  }
}

customElement('test-vdom-badge')(Badge);

/**
 * Has no `Root`, so the component sets nothing on its element, and its `b` becomes the element's
 * content. The default size "wide" appears in the text of the later tests.
 */
const Plain = registerCustomElement(
  'test-vdom-plain',
  ({ text, size, children }: BadgeProps) => h('b', null, text, size, children),
  'Plain',
  metadata,
  { size: 'wide' },
);

describe('a component that is also an element', () => {
  const page = useTestPage();

  // Unmounts the tree, so that the next test doesn't start with the components of the previous
  // one.
  afterEach(async () => {
    render(null, page.host);
  });

  it('creates its element in the tree of another component', async () => {
    const draw = (text: string, name: string) =>
      render([h(Badge, { text, class: name, id: 'one' }), h(Plain, { text, id: 'two' })], page.host);
    draw('New', 'red');
    await page.settle();
    const [badge, plain] = page.host.children;
    if (!badge || !plain) throw new Error('Nothing was rendered.');
    // The class from the tree, "red", comes before the component's own "badge small".
    // `kx-complete` isn't part of the tree at all, but is added by the element.
    expect(page.host.innerHTML).toBe(
      '<test-vdom-badge class="red badge small kx-complete" id="one">New</test-vdom-badge>' +
        '<test-vdom-plain id="two" class="kx-complete"><b>Newwide</b></test-vdom-plain>',
    );
    // There is no wait here, because Preact updates the tree during `draw`. "red" is taken out and
    // "blue" is added at the end, so `kx-complete` survives although the tree doesn't know it.
    draw('Old', 'blue');
    expect([badge.className, badge.textContent]).toEqual(['badge small kx-complete blue', 'Old']);
    expect([badge, plain].map((element) => CustomElementUtils.getElementProperty(element, 'text'))).toEqual([
      'Old',
      'Old',
    ]);
    // The method is declared in the metadata and therefore exists on the element, but the call is
    // refused. Within a tree, a ref to the component is the way to its methods.
    expect(() => Reflect.get(badge, 'read').call(badge)).toThrow(
      'Cannot access element methods when rendered as a value based element.',
    );
  });

  it('shows its content in a tree, even if it sets a property on its own element', async () => {
    // `Object()` returns `any`, which lets `size` pass the type check of `Root`. It's also a
    // declared property of the element, so the component here writes to its own property while
    // it's being rendered.
    const Tag = registerCustomElement(
      'test-vdom-tag',
      ({ text }: BadgeProps) => h(Root, Object({ size: 'wide' }), text),
      'Tag',
      metadata,
    );
    render(h(Tag, { text: 'New' }), page.host);
    await page.settle();
    expect(page.host.textContent).toBe('New');
  });

  it('keeps the classes that it sets itself when the surrounding tree changes other classes', async () => {
    // Uses the tag name instead of `Badge`, so the element creates its component itself, and two
    // sides change the same class attribute.
    const draw = (className: string) => render(h('test-vdom-badge', { className }), page.host);
    draw('red');
    await page.settle();
    draw('blue');
    expect(page.host.firstElementChild?.className.split(' ').sort()).toEqual(['badge', 'blue', 'kx-complete', 'small']);
  });

  it('keeps its content in the original order when the surrounding tree reorders it', async () => {
    page.host.dataset.kxBindingProvider = 'vdom';
    const draw = (...names: readonly string[]) => {
      const content = names.map((name) => h('i', { key: name }, name));
      render([h('test-vdom-plain', null, content), h('b', null, names.length)], page.host);
    };
    draw('a', 'b');
    await page.settle();
    // The existing "a" and "b" keep their order and "new" goes to the end, even though the tree
    // puts it first. The final 3 shows that the surrounding tree did update. The next `draw`
    // removes "new" and again leaves "ab".
    draw('new', 'b', 'a');
    expect(page.host.textContent).toBe('wideabnew3');
    draw('b', 'a');
    expect(page.host.textContent).toBe('wideab2');
  });

  it('is recreated by a Remounter when the surrounding tree changes its content', async () => {
    const draw = (...names: readonly string[]) =>
      render(
        h(
          Remounter,
          null,
          h(
            'test-vdom-badge',
            null,
            names.map((name) => h('i', { key: name }, name)),
          ),
        ),
        page.host,
      );
    draw('a', 'b');
    await page.settle();
    const badge = page.host.firstElementChild;
    expect(badge?.textContent).toBe('ab');
    // Equal content in new vnodes must not recreate the element, so the check compares identity
    // and not just text.
    draw('a', 'b');
    expect(page.host.firstElementChild).toBe(badge);
    // Here the order matters: "cba" is shown as requested, at the price of a new element, which
    // needs time to render.
    draw('c', 'b', 'a');
    await page.settle();
    expect(page.host.textContent).toBe('cba');
    expect(page.host.firstElementChild).not.toBe(badge);
    // Called as a plain function, because the check of its children happens before anything is
    // rendered.
    expect(() => Remounter({ children: ['text'] })).toThrow(
      'The only child of the Remounter must be a custom element node',
    );
  });
});
