import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import { Logger } from 'kxs/kxlogger';
import { observable } from 'kxs/kxobservable';
import { InputSearchChoice } from 'kxs/kxselectcombobox';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const towns = ['Ballymore', 'Cork', 'Dunmore East', 'Limerick', 'Little Island', 'Mallow', 'Tralee'];
const options = towns.map((label, index) => ({ label, value: `T${index + 1}` }));
const provide = () => new ArrayDataProvider(options, { keyAttributes: 'value' });

/** Refuses all but capital letters, and reads them as small ones. */
const converter = {
  parse(text: string) {
    if (text !== text.toUpperCase()) throw new Error('Use capital letters');
    return text.toLowerCase();
  },
  format: (value: unknown) => String(value).toUpperCase(),
};

const input = () => page.find('input');
const text = () => page.find('input').value;
const shownRows = () => [...document.querySelectorAll('.kx-listbox-drop [role=option]')].map((row) => row.textContent);
const entries = () =>
  [...document.querySelectorAll('.kx-combobox-selected-choice bdi')].map((each) => each.textContent);
const isOpen = () => document.querySelector('.kx-listbox-drop-layer') !== null;
const findBarriers = async () =>
  (await run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(
    ({ id, nodes }) => `${id} ${nodes[0]?.html}`,
  );

async function press(keys: string) {
  await userEvent.keyboard(keys);
  await page.settle();
}

let heard: string[];
beforeEach(() => {
  heard = [];
});
afterEach(() => vi.restoreAllMocks());

function hear(element: HTMLElement) {
  for (const type of ['valueChanged', 'valueOptionsChanged', 'valueOptionChanged']) {
    element.addEventListener(type, (event) => {
      if (event instanceof CustomEvent) heard.push(`${type} ${JSON.stringify(event.detail.value)}`);
    });
  }
}

describe('for several values', () => {
  async function show(properties: Partial<HTMLElementTagNameMap['kx-combobox-many']> = {}) {
    const markup = '<kx-combobox-many label-hint="Towns" maximum-result-count="3"></kx-combobox-many>';
    const combobox = await page.show(markup, { options: provide(), ...properties });
    hear(combobox);
    await userEvent.click(input());
    await page.settle();
    return combobox;
  }

  it('suggests a few options as the user types, and adds the one that they press', async () => {
    const combobox = await show({ value: ['T6'] });
    await press('l ');
    expect(shownRows()).toEqual(['Ballymore', 'Limerick', 'Little Island']);
    expect(page.find('.kx-listbox-filter-message-box').textContent).toBe('Write more to see other matches');
    expect(await findBarriers()).toEqual([]);
    await userEvent.click(page.find('.kx-listbox-drop [role=option]', 1));
    await page.settle();
    expect([combobox.value, entries(), text(), isOpen()]).toEqual([['T6', 'T4'], ['Mallow', 'Limerick'], '', false]);
    expect(heard).toEqual([
      'valueOptionsChanged [{"value":"T6","label":"Mallow"},{"value":"T4","label":"Limerick"}]',
      'valueChanged ["T6","T4"]',
    ]);
  });

  it.each([
    ['T2,Sligo,T2', ['T2', 'Sligo'], ['Cork', 'Sligo']],
    ['', [], []],
  ])('takes "%s" for several values', async (text, value, labels) => {
    const combobox = await show();
    Object.assign(combobox, { value: text });
    await page.settle();
    expect([combobox.value, entries()]).toEqual([value, labels]);
  });

  it('takes texts of the user, and options by their names in any letters', async () => {
    const combobox = await show({ separator: ',;' });
    await press('Galway; CORK, ');
    expect([combobox.value, text()]).toEqual([['Galway', 'T2'], '']);
    await press('Sligo{Enter}galway{Tab}');
    expect([combobox.value, entries(), isOpen()]).toEqual([
      ['Galway', 'T2', 'Sligo'],
      ['Galway', 'Cork', 'Sligo'],
      false,
    ]);
  });

  it('lets the keys go back into the entries and remove them, but for locked ones', async () => {
    const valueOptions = ['Cork', 'Mallow', 'Tralee'].map((label, index) => ({
      label,
      value: label,
      locked: index === 0,
    }));
    const combobox = await show({ valueOptions });
    const focused = () => document.querySelector('.kx-combobox-selected-choice.kx-focus bdi')?.textContent;
    await press('x{Backspace}{ArrowLeft}');
    expect([focused(), page.find('.kx-combobox-description').textContent]).toEqual([
      'Tralee',
      'Tralee. Press back space to delete.',
    ]);
    await press('{Backspace}');
    expect([combobox.value, focused()]).toEqual([['Cork', 'Mallow'], 'Mallow']);
    await press('{ArrowLeft}{Delete}{Backspace}');
    expect([combobox.value, focused()]).toEqual([['Cork'], undefined]);
  });

  it('has the entries on the other side of the text from right to left', async () => {
    document.documentElement.dir = 'rtl';
    try {
      const combobox = await show({ value: ['T1', 'T2'] });
      await press('{ArrowLeft}{Delete}{ArrowRight}{ArrowRight}{Delete}');
      expect(combobox.value).toEqual(['T2']);
    } finally {
      document.documentElement.dir = 'ltr';
    }
  });

  it('converts only what the user wrote, and keeps a refused text for them to mend', async () => {
    const combobox = await show({ converter, value: ['T1'] });
    await press('sligo{Enter}');
    expect([combobox.value, text(), combobox.valid]).toEqual([['T1'], 'sligo', 'invalidShown']);
    expect(await combobox.validate()).toBe('invalid');
    await userEvent.fill(input(), 'SLIGO');
    expect(await combobox.validate()).toBe('valid');
    expect([combobox.value, entries(), text()]).toEqual([['T1', 'sligo'], ['Ballymore', 'SLIGO'], '']);
    await press('sligo{Enter}');
    combobox.reset();
    expect([text(), combobox.valid]).toEqual(['', 'valid']);
    await press('sligo{Enter}');
    await userEvent.clear(input());
    await press('{Tab}');
    expect([combobox.value, combobox.valid]).toEqual([['T1', 'sligo'], 'valid']);
  });

  it('stays as it is when both bindings bring back what it has told', async () => {
    const data = { value: observable(['T1']), options: observable([{ value: 'T1', label: 'Ballymore' }]) };
    const view = '<kx-combobox-many value="{{value.value}}" value-options="{{options.value}}"></kx-combobox-many>';
    await page.bind(view, data);
    hear(page.find('kx-combobox-many'));
    await userEvent.click(input());
    await press('Sligo{Enter}');
    expect([data.value.value, data.options.value.at(-1)]).toEqual([
      ['T1', 'Sligo'],
      { value: 'Sligo', label: 'Sligo' },
    ]);
    expect(heard.map((each) => each.split(' ')[0])).toEqual(['valueOptionsChanged', 'valueChanged']);
    data.value.value = ['T9'];
    await page.settle();
    expect([entries(), data.options.value]).toEqual([['T9'], [{ value: 'T9', label: 'T9' }]]);
  });
});

describe('for one value', () => {
  async function show(properties: Partial<HTMLElementTagNameMap['kx-combobox-one']> = {}) {
    const markup = '<kx-combobox-one label-hint="Town"></kx-combobox-one>';
    const combobox = await page.show(markup, { options: provide(), ...properties });
    hear(combobox);
    await userEvent.click(input());
    await page.settle();
    return combobox;
  }

  it('takes an option or a text, and goes back to nothing with the text', async () => {
    const combobox = await show({ value: 'T2' });
    expect([text(), shownRows().length]).toEqual(['Cork', 7]);
    await userEvent.fill(input(), 'li');
    await press('{ArrowDown}{ArrowDown}{Enter}');
    expect([combobox.value, text(), isOpen()]).toEqual(['T5', 'Little Island', false]);
    await userEvent.fill(input(), 'Sligo');
    await press('{Tab}');
    expect([combobox.value, combobox.valueOption]).toEqual(['Sligo', { value: 'Sligo', label: 'Sligo' }]);
    await userEvent.clear(input());
    await press('{Tab}');
    expect([combobox.value, combobox.valueOption, text()]).toEqual([null, null, '']);
  });

  it('shows all options again once the text is gone, and those that come while they are awaited', async () => {
    const combobox = await show({ value: 'T2' });
    await userEvent.clear(input());
    await page.settle();
    expect(shownRows()).toEqual(towns);
    combobox.options = [];
    await page.settle();
    expect(isOpen()).toBe(false);
    combobox.options = options.slice(0, 2);
    await page.settle();
    expect(shownRows()).toEqual(['Ballymore', 'Cork']);
  });

  it('forgets options that come after it was closed, and those of an earlier text', async () => {
    const warn = vi.spyOn(Logger, 'warn').mockReturnValue();
    const provider = provide();
    const answers: (() => void)[] = [];
    const fetchFirst = (parameters: object) => {
      const iterator = ArrayDataProvider.prototype.fetchFirst.call(provider, parameters)[Symbol.asyncIterator]();
      const next = () => new Promise((resolve) => answers.push(() => resolve(iterator.next())));
      return { [Symbol.asyncIterator]: () => ({ next }) };
    };
    await page.show('<kx-combobox-one label-hint="Town"></kx-combobox-one>', {
      options: Object.assign(provider, { fetchFirst }),
    });
    await userEvent.click(input());
    await userEvent.keyboard('co');
    await vi.waitUntil(() => answers.length === 3);
    answers[2]?.();
    await vi.waitUntil(() => shownRows().length > 0);
    answers[1]?.();
    answers[0]?.();
    await page.settle();
    expect(shownRows()).toEqual(['Cork']);
    // The option that the keys were at is no match of the longer text.
    await userEvent.keyboard('{ArrowDown}x{Enter}');
    await vi.waitUntil(() => answers.length === 4);
    answers[3]?.();
    await page.settle();
    expect([page.find('kx-combobox-one').value, isOpen(), warn.mock.calls]).toEqual(['cox', false, []]);
  });
});

it('tells of each search, also of the same text again', async () => {
  const field = await page.show('<input aria-label="Find">');
  const searches: unknown[] = [];
  const update = (_event: Event, { value, optionMetadata }: Record<string, unknown>) =>
    searches.push([value, optionMetadata]);
  const search = createWidget(InputSearchChoice, field, { options, update });
  await userEvent.click(input());
  await press('mal');
  expect([shownRows(), page.find('mark').textContent, await findBarriers()]).toEqual([['Mallow'], 'Mal', []]);
  await press('{Enter}');
  const button = page.find('.kx-inputsearch-search-button');
  await userEvent.click(button);
  search.option('disabled', true);
  button.click();
  await page.settle();
  expect(searches).toEqual([
    [['mal'], { trigger: 'enter_pressed' }],
    [['mal'], { trigger: 'search_icon_clicked' }],
  ]);
  search.destroy();
});
