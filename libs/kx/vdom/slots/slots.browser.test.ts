/*
 * Checks in a browser what happens to the content that a page puts inside a component's element. A
 * small component shows its `icon` content at a spot chosen by `place`; the tests change that
 * property, a bound condition or the page around the element, and then look at where the same DOM
 * nodes are. After a change to the element they await `page.settle()` before reading its markup.
 */
import { compileView } from 'kxs/kxbinding';
import 'kxs/kxcomponentcore';
import { Composite } from 'kxs/kxcomposite';
import { Config } from 'kxs/kxconfig';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { customElement, Root } from 'kxs/kxvcomponent';
import { Component, type ComponentChildren, createElement as h } from 'preact';
import { describe, expect, it } from 'vitest';

interface PanelProps {
  place?: string;
  icon?: ComponentChildren;
  children?: ComponentChildren;
}

class Panel extends Component<PanelProps> {
  /**
   * Content without a slot name arrives as `children`. A slot that isn't listed here, such as
   * `other` below, gets no property, so its nodes stay hidden.
   */
  static readonly metadata = { properties: { place: { type: 'string' } }, slots: { '': {}, icon: {} } };

  /**
   * At most one condition holds, because the icon nodes are moved and can't be in two places. Any
   * other `place`, such as "none", leaves them out.
   */
  override render() {
    const { place, icon, children } = this.props;
    return h(
      Root,
      null,
      h('i', null, place === 'first' && icon),
      place === 'deep' && h('section', null, h('u', null, icon)),
      h('b', null, place === 'last' && icon, children),
      place === 'root' && icon,
    );
  }
}

customElement('test-vdom-panel')(Panel);
Composite.register('test-closed-panel', { view: 'closed', metadata: { slots: { '': {} } } });

describe('slot content in an element of a component', () => {
  const page = useTestPage();

  /** Omits empty classes, which are left over from marking hidden content. */
  const markupIn = (element: Element) => element.innerHTML.replaceAll(' class=""', '');

  async function show(place: string) {
    page.host.innerHTML = `<test-vdom-panel place="${place}"> Text <em slot="icon">!</em><s slot="other">?</s></test-vdom-panel>`;
    // Found before settling, because the `s` element then moves to a hidden container under the
    // body, outside the host.
    const [element, icon, other] = ['test-vdom-panel', 'em', 's'].map((tag) => page.host.querySelector(tag));
    if (!element || !icon || !other) throw new Error('The markup is not complete.');
    await page.settle();
    return { element, icon, other };
  }

  it("is moved instead of copied, and stays in the page while the component doesn't show it", async () => {
    const { element, icon, other } = await show('first');
    expect(markupIn(element)).toBe('<i><em slot="icon">!</em></i><b> Text </b>');
    // Expected parent of the icon for each place. For "none" it's the hidden `div`, and "root"
    // then has to bring the icon back from there.
    for (const [place, parent] of Object.entries({
      last: 'B',
      first: 'I',
      deep: 'U',
      none: 'DIV',
      root: element.tagName,
    })) {
      element.setAttribute('place', place);
      await page.settle();
      expect([place, icon.parentElement?.tagName, icon.isConnected]).toEqual([place, parent, true]);
    }
    expect(getComputedStyle(other.parentElement ?? other).display).toBe('none');
    expect(markupIn(element)).toBe('<i></i><b> Text </b><em slot="icon">!</em>');
  });

  it('can be changed by a condition, wherever the component shows it', async () => {
    const isShown = observable(false);
    const markup =
      '<test-vdom-panel place="first"><kx-bind-if test="[[isShown]]"><em slot="icon">!</em></kx-bind-if></test-vdom-panel>';
    const view = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
    const end = view.bind({ $data: { isShown } });
    delete page.host.dataset.kxBindingProvider;
    page.host.append(view.content);
    await page.settle();
    for (const value of [true, false, true]) {
      isShown.value = value;
      // Nothing is awaited after the change, so the condition must update its nodes in place,
      // without a new render of the component.
      expect(page.host.querySelector('i')?.textContent).toBe(value ? '!' : '');
    }
    end();
  });

  // Neither element shows its content: the first has no `place`, and the view of the second is
  // only text.
  it.each([
    '<test-vdom-panel><em slot="icon"><kx-bind-text value="[[tick()]]"></kx-bind-text></em></test-vdom-panel>',
    '<test-closed-panel><kx-bind-if test="[[tick()]]">!</kx-bind-if></test-closed-panel>',
  ])(
    'is no longer bound after a list has removed the row around it, even if it was never shown: %s',
    async (markup) => {
      const count = observable(0);
      let readings = 0;
      const tick = () => {
        readings += 1;
        return count.value;
      };
      await page.bind('<ul></ul>', { tick });
      const list = page.find('ul');
      const template = document.createElement('template');
      template.innerHTML = `<li>${markup}</li>`;
      const engine = await Config.__getTemplateEngine({ customElement: list });
      engine.execute(list, template, {}, null, list);
      await page.settle();
      engine.clean(page.find('li'));
      list.replaceChildren();
      count.value = 1;
      // The one reading comes from the first binding. If the content were still bound, the new
      // count would cause a second.
      expect(readings).toBe(1);
    },
  );

  it('leaves the page with the element, and returns with it', async () => {
    const { element, icon, other } = await show('deep');
    element.remove();
    await page.settle();
    expect([icon.isConnected, other.isConnected]).toEqual([false, false]);
    element.setAttribute('place', 'none');
    page.host.append(element);
    await page.settle();
    // Connected but outside the element means that both nodes are back in the hidden container.
    expect([icon, other].map((node) => node.isConnected && !element.contains(node))).toEqual([true, true]);
    element.setAttribute('place', 'first');
    await page.settle();
    expect(markupIn(element)).toBe('<i><em slot="icon">!</em></i><b> Text </b>');
    // Placing and moving nodes temporarily overrides these two methods, and no override may be
    // left behind.
    expect(Object.hasOwn(document, 'createElementNS') || Object.hasOwn(icon, 'remove')).toBe(false);
  });
});
