/*
 * Draws labels in a browser page and checks how each one is tied to its field: through the native
 * `for`, through the ID lists in `labelled-by` and `described-by`, and through the help popup.
 * Most tests show markup, change a property or attribute, and read the resulting attributes back.
 * The small helpers find elements by ID, so the IDs in the markup and in the expectations must
 * match.
 */
import { createWidget } from 'kxs/kxcomponentcore';
import { Composite } from 'kxs/kxcomposite';
import { BridgedElement } from 'kxs/kxcustomelement';
import { Label } from 'kxs/kxlabel';
import { LabelledByUtils } from 'kxs/kxlabelledbyutils';
import { observable } from 'kxs/kxobservable';
import { ZOrderUtils } from 'kxs/kxpopupcore';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxinputtext';

/** A set of choices, such as `kx-radioset`. */
Composite.register('test-label-set', {
  view: '<i role="group"></i>',
  viewModel: {},
  metadata: { properties: { labelledBy: { type: 'string' }, describedBy: { type: 'string' } } },
});

const page = useTestPage();

// The pointer stays where a test left it, and could otherwise hover over the label of the next
// test.
afterEach(() => userEvent.unhover(page.host));

function find(id: string): HTMLElement {
  const element = document.getElementById(id);
  if (!element) throw new Error(`There is no #${id}`);
  return element;
}

/**
 * An unknown ID throws in `find`, but an element that is not a `BridgedElement` is skipped
 * silently.
 */
function set(id: string, name: string, value: unknown): void {
  const element = find(id);
  if (element instanceof BridgedElement) element.setProperty(name, value);
}

/**
 * An absent attribute gives null, so null in an expected list means that the last reference is
 * gone.
 */
const attributes = (id: string, ...names: readonly string[]) => names.map((name) => find(id).getAttribute(name));

describe('kx-label', () => {
  it('labels native inputs with "for", and components with their own attributes', async () => {
    await page.show(`<kx-label id="l1" for="c1" show-required>Name</kx-label><input id="c1">
      <kx-label id="l2" for="c2" help.definition="Only yours">Sizes</kx-label><test-label-set id="c2" labelled-by="other"></test-label-set>
      <test-label-set id="c3"></test-label-set>`);
    expect(find('c1')).toBe(find('l1').querySelector('label')?.control);
    expect(attributes('c1', 'aria-describedby')).toEqual(['l1|label_requiredIcon']);
    // The label adds itself behind the existing "other". A component gets the ID of the
    // `kx-label`, without the "|label" suffix of the native label.
    expect(attributes('c2', 'labelled-by', 'described-by')).toEqual(['other l2', 'l2|label_helpIcon']);
    set('l2', 'for', 'c3');
    set('l2', 'showRequired', true);
    // Changing `for` takes back only what the label added, so "other" stays.
    expect(attributes('c2', 'labelled-by', 'described-by')).toEqual(['other', null]);
    expect(attributes('c3', 'labelled-by', 'described-by')).toEqual(['l2', 'l2|label_helpIcon l2|label_requiredIcon']);
    set('l2', 'help', null);
    set('l2', 'showRequired', false);
    expect(attributes('c3', 'described-by')).toEqual([null]);
  });

  it('labels its field again after the label was removed and added again', async () => {
    const isShown = observable(true);
    const markup = `<kx-bind-if test="[[isShown]]"><kx-label id="l1" for="c1">Name</kx-label></kx-bind-if>
      <kx-input-text id="c1"></kx-input-text>`;
    await page.bind(markup, { isShown });
    for (const value of [false, true]) {
      isShown.value = value;
      await page.settle();
    }
    // The native label has to reach the input inside the component, not the component itself.
    expect(find('l1').querySelector('label')?.control).toBe(page.find('input'));
  });

  it('labels and describes a set of choices that refers to it', async () => {
    await page.show(`<kx-label id="ab" show-required>One</kx-label><kx-label id="abc">Two</kx-label>
      <test-label-set id="c1"></test-label-set>`);
    const group = find('c1').firstElementChild;
    // `_labelledByUpdatedForSet` asks its `this` only for `_IsCustomElement`, so this object is
    // enough.
    const control = { _IsCustomElement: () => true };
    const update = async (before: string | null, after: string | null) => {
      LabelledByUtils._labelledByUpdatedForSet.call(control, 'c1', before, after, group ? [group] : []);
      await page.settle();
      return [group?.getAttribute('aria-labelledby'), ...attributes('c1', 'described-by')];
    };
    expect(await update(null, 'ab')).toEqual(['ab|label', 'ab|label_requiredIcon']);
    expect(attributes('ab', 'data-kx-set-id')).toEqual(['c1']);
    // "ab" is the beginning of "abc", which shows that IDs are compared as whole words. The old
    // label also loses its set ID, and so withdraws its required mark from the description.
    expect(await update('ab', 'abc')).toEqual(['abc|label', null]);
    expect([attributes('ab', 'data-kx-set-id'), attributes('abc', 'data-kx-set-id')]).toEqual([[null], ['c1']]);
  });

  it('shows its help while the mouse or the keyboard focus is on the icon', async () => {
    // The tags in the definition must appear as plain text.
    await page.show('<kx-label id="l1" help.definition="<b>Only</b> yours">Name</kx-label><p>Below</p><input id="c1">');
    const shownHelp = () => document.querySelector('.kx-popup-layer .kx-label-help-popup')?.textContent;
    const icon = find('l1|label_helpIcon');
    await userEvent.hover(icon);
    expect(shownHelp()).toBe('<b>Only</b> yours');
    const popup = document.querySelector('.kx-popup-layer .kx-label-help-popup');
    await userEvent.hover(popup ?? icon);
    // Leaving the icon starts a delay of 200 ms before closing. After 300 ms the popup would be
    // gone if entering it had not cancelled that.
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect(shownHelp()).toBe('<b>Only</b> yours');
    await userEvent.hover(find('c1'));
    await vi.waitFor(() => expect(shownHelp()).toBeUndefined());
    await userEvent.tab();
    expect([icon.contains(document.activeElement), shownHelp()]).toEqual([true, '<b>Only</b> yours']);
    await userEvent.tab();
    expect(ZOrderUtils.hasPopupsOpen()).toBe(false);
  });

  it('allows only safe protocols in help links', () => {
    const label = () => {
      page.host.innerHTML = '<label class="own">Name</label>';
      return page.host.querySelector('label') ?? page.host;
    };
    const widget = createWidget(Label, label(), { help: { source: '/help' }, rootAttributes: { class: 'more' } });
    const link = page.host.querySelector('a');
    expect([link?.getAttribute('href'), link?.rel, link?.ariaLabel]).toEqual(['/help', 'noopener', 'Help']);
    // Without a `kx-label` around it, the label gets a new root, which takes over its class "own".
    expect(widget.widget().className).toBe('kx-label kx-component own more');
    widget.destroy();
    expect(page.host.innerHTML).toBe('<label class="own">Name</label>');
    const source = 'javascript:alert(1)';
    // The help icon checks its URL while the label is being created, so the creation itself
    // throws.
    expect(() => createWidget(Label, label(), { help: { source } })).toThrow(
      `javascript: is not a valid URL protocol. The source option (${source}) is invalid.`,
    );
  });
});
