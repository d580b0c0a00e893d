import { run } from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxselectcombobox';

const page = useTestPage();
const towns = ['Ballymore', 'Cork', 'Dunmore East', 'Limerick', 'Little Island', 'Mallow', 'Tralee'];
const options = towns.map((label, index) => ({ label, value: `T${index + 1}` }));
const provide = () => new ArrayDataProvider(options, { keyAttributes: 'value' });

const input = () => page.find('.kx-combobox-input');
const text = () => document.querySelector<HTMLInputElement>('.kx-combobox-input')?.value;
const shownRows = () => [...document.querySelectorAll('.kx-listbox-drop [role=option]')].map((row) => row.textContent);
const entries = () =>
  [...document.querySelectorAll('.kx-combobox-selected-choice bdi')].map((each) => each.textContent);
const isOpen = () => document.querySelector('.kx-listbox-drop-layer') !== null;
const findBarriers = async () =>
  (await run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations.map(
    ({ id, nodes }) => `${id} ${nodes[0]?.html}`,
  );

let heard: string[];
beforeEach(() => {
  heard = [];
});

function hear(element: HTMLElement) {
  for (const type of ['valueChanged', 'valueOptionsChanged', 'valueOptionChanged']) {
    element.addEventListener(type, (event) => {
      if (event instanceof CustomEvent) heard.push(`${type} ${JSON.stringify(event.detail.value)}`);
    });
  }
}

describe('with several values', () => {
  async function show(properties: Partial<HTMLElementTagNameMap['kx-combobox-many']> = {}) {
    const markup = '<kx-combobox-many label-hint="Towns" maximum-result-count="3"></kx-combobox-many>';
    const combobox = await page.show(markup, { options: provide(), ...properties });
    hear(combobox);
    return combobox;
  }

  it('suggests a few options as the user types, and adds the one that they press', async () => {
    const combobox = await show({ value: ['T6'] });
    expect(entries()).toEqual(['Mallow']);
    await userEvent.click(input());
    await userEvent.keyboard('l');
    await page.settle();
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
});
