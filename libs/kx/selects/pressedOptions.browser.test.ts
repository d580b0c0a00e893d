/*
 * Drives the selection elements in a real browser and checks that a press or key reaches the
 * option the user was aiming at, even if the data changes in between. Each test creates an element
 * by its tag name, appends it to the host of the shared test page, waits for it to render and then
 * sends user events. In between it changes what the element sees: held-back search results, a new
 * provider, edited rows, a failed lookup or a reordered value. Order matters throughout, since a
 * change made before the press or after the release would test nothing.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxinputsearch';
import { observableArray } from 'kxs/kxobservable';
import 'kxs/kxselectcombobox';
import 'kxs/kxselectsingle';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { clickAt } from '../testing/mouse.testing.ts';

const page = useTestPage();

const towns = ['Cork', 'Dunmore', 'Mallow'].map((label) => ({ label, value: label }));

/** Answers searches only when `answer` is called. */
class SlowProvider extends ArrayDataProvider<object> {
  /**
   * Resolvers of the searches that are waiting. They stay in the list after an answer, which does
   * no harm: resolving a settled promise again has no effect.
   */
  readonly #requests: (() => void)[] = [];

  override fetchFirst(parameters?: Parameters<ArrayDataProvider<object>['fetchFirst']>[0]) {
    // The real fetch starts at once. Only the step that hands out its rows is held back.
    const iterator = super.fetchFirst(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      // Requests without a filter pass straight through, so the full list can open before the user
      // types.
      if (parameters?.filterCriterion) await new Promise<void>((resolve) => this.#requests.push(resolve));
      return iterator.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }

  answer(): void {
    // Releases only the searches made so far. One that starts later waits for another call.
    for (const resolve of this.#requests) resolve();
  }
}

it.each(['kx-combobox-one', 'kx-combobox-many', 'kx-select-one', 'kx-select-many', 'kx-select-single'])(
  '%s chooses the pressed option, even if search results without it arrive before the user releases it',
  async (tag) => {
    const data = new SlowProvider(towns, { keyAttributes: 'value', textFilterAttributes: ['label'] });
    // The provider goes in under both names, so one setup serves every tag in the list.
    const field = Object.assign(document.createElement(tag), { data, options: data, ariaLabel: 'Town' });
    page.host.append(field);
    await page.settle();
    await userEvent.click(page.find('input'));
    await page.settle();
    // The search for "mal" stays unanswered, so Cork is still listed and can be pressed although
    // it doesn't match.
    await userEvent.keyboard('mal');
    const cork = page.find('.kx-listbox-drop li');
    expect(cork.textContent?.trim()).toBe('Cork');
    // The results arrive 20 ms after the button goes down. The press below lasts 500 ms, so they
    // come between press and release.
    cork.addEventListener('pointerdown', () => setTimeout(() => data.answer(), 20));
    await userEvent.click(cork, { delay: 500 });
    // Lets through any search that began after the timer fired, so that none is still waiting when
    // the value is read.
    data.answer();
    await page.settle();
    // Flattening lets one assertion cover single and multiple selection: both 'Cork' and ['Cork']
    // become ['Cork'].
    expect([Reflect.get(field, 'value')].flat()).toEqual(['Cork']);
  },
);

it.each(['kx-combobox-one', 'kx-select-one', 'kx-select-single', 'kx-input-search'])(
  '%s chooses the option to which the user has moved, even if it gets a new provider in the meantime',
  async (tag) => {
    const provide = (rows: readonly object[]) => {
      const data = new ArrayDataProvider(rows, { keyAttributes: 'value', textFilterAttributes: ['label'] });
      return { data, options: data, suggestions: data };
    };
    const field = Object.assign(document.createElement(tag), provide(towns), { ariaLabel: 'Town' });
    page.host.append(field);
    await page.settle();
    await userEvent.click(page.find('input'));
    await userEvent.keyboard('mal');
    await page.settle();
    await userEvent.keyboard('{ArrowDown}');
    await page.settle();
    // Malahide also matches "mal" and now comes before Mallow. An element that remembered the
    // position of the current option, rather than its key, would choose Malahide.
    Object.assign(field, provide([{ label: 'Malahide', value: 'Malahide' }, ...towns]));
    await page.settle();
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect(Reflect.get(field, 'value')).toBe('Mallow');
  },
);

it.each(['kx-combobox-one', 'kx-combobox-many', 'kx-select-one', 'kx-select-many', 'kx-select-single'])(
  '%s moves to the next option when the current one is removed, but ignores keys meant for that one',
  async (tag) => {
    // Each value equals the row's original position, so it still tells which row was chosen after
    // another is removed.
    const rows = observableArray(Array.from({ length: 60 }, (_none, value) => ({ value, label: `Town ${value}` })));
    const data = new ArrayDataProvider<object>(rows, { keyAttributes: 'value' });
    const properties = { data, options: data, itemText: 'label', ariaLabel: 'Town' };
    const field = Object.assign(document.createElement(tag), properties);
    page.host.append(field);
    await page.settle();
    await userEvent.click(page.find('input'));
    await page.settle();
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
    const current = page.find('.kx-listbox-drop .kx-hover, .kx-listbox-drop .kx-focus').textContent;
    const index = rows.value.findIndex(({ label }) => label === current?.trim());
    // Also fails if no row matched the highlighted text, as the index would then be -1.
    expect(index).toBeGreaterThan(0);
    // Dropping null makes an empty single value and an empty array both come out as [].
    const getChosen = () => [Reflect.get(field, 'value')].flat().filter((value) => value !== null);
    rows.value = rows.value.toSpliced(index, 1);
    await page.settle();
    // This key comes right after the removal, when the user may still mean the option that has
    // gone. It must choose nothing.
    await userEvent.keyboard('{Enter}');
    await page.settle();
    expect(getChosen()).toEqual([]);
    await new Promise((resolve) => setTimeout(resolve, 450));
    await userEvent.keyboard('{Enter}');
    // If the option at index 3 was removed, the next one has the value 4, although it now sits at
    // index 3 itself.
    await expect.poll(getChosen).toEqual([index + 1]);
  },
);

it.each(['kx-combobox-one', 'kx-select-single'])(
  'after Tab, users type over the text of a %s, even if the chosen row is renamed in the meantime',
  async (tag) => {
    const rows = observableArray(towns);
    const data = new ArrayDataProvider<object>(rows, { keyAttributes: 'value', textFilterAttributes: ['label'] });
    const properties = { data, options: data, itemText: 'label', value: 'Cork', ariaLabel: 'Town' };
    page.host.append(Object.assign(document.createElement(tag), properties));
    await page.settle();
    await userEvent.tab();
    const input = page.find('input');
    expect([input.value, document.activeElement]).toEqual(['Cork', input]);
    // The key stays 'Cork' and only the label changes, so the element's value still refers to this
    // row.
    rows.value = [{ label: 'Cork City', value: 'Cork' }, ...towns.slice(1)];
    await expect.poll(() => input.value).toBe('Cork City');
    await userEvent.keyboard('Dun');
    // Had the rename dropped the text selection, the typed letters would have been added to "Cork
    // City" instead of replacing it.
    expect(input.value).toBe('Dun');
  },
);

it.each(['kx-combobox-one', 'kx-select-one', 'kx-select-single'])(
  'a %s shows its value as soon as the user comes to it, even if the first lookup has failed',
  async (tag) => {
    const data = new ArrayDataProvider<object>([{ value: 1, label: 'Cork' }], { keyAttributes: 'value' });
    // Only the first lookup fails. Later calls reach the provider's own method again.
    vi.spyOn(data, 'fetchByKeys').mockRejectedValueOnce(new Error('The connection was lost'));
    const properties = { data, options: data, itemText: 'label', value: 1, ariaLabel: 'Town' };
    page.host.append(Object.assign(document.createElement(tag), properties));
    await page.settle();
    // The text content of an element doesn't include what its input shows, so both are joined.
    const getText = () =>
      page.find('.kx-searchselect, .kx-select, .kx-combobox').textContent + page.find('input').value;
    expect(getText()).not.toContain('Cork');
    await userEvent.tab();
    await expect.poll(getText, { timeout: 1000 }).toContain('Cork');
  },
);

it.each(['kx-combobox-many', 'kx-select-many'])(
  'a press on the cross of an entry in a %s removes the one that the user has seen there',
  async (tag) => {
    const options = new ArrayDataProvider<object>(towns, { keyAttributes: 'value' });
    const field = Object.assign(document.createElement(tag), {
      options,
      value: ['Cork', 'Mallow'],
      ariaLabel: 'Towns',
    });
    page.host.append(field);
    await page.look();
    // Measured before the value changes, because the click below aims at this point and not at an
    // element.
    const { left, top, width, height } = page.find('[aria-label="Remove Cork"]').getBoundingClientRect();
    // Reversing the entries would bring Mallow to the front, where the cross of Cork was seen. The
    // click follows 50 ms later and must still remove Cork.
    field.value = ['Mallow', 'Cork'];
    await new Promise((resolve) => setTimeout(resolve, 50));
    await clickAt(left + width / 2, top + height / 2);
    await expect.poll(() => field.value).toEqual(['Mallow']);
  },
);
