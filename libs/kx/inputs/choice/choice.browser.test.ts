/*
 * Shows checkbox and radio sets in a real browser and compares their values, visible texts, focus,
 * validity and events with what a user would expect. Tests put markup or bindings on the shared
 * `page`, act through user events or by assigning properties, and wait for updates before they
 * compare. The helpers query the inputs anew on each call, because a set can create, move and
 * remove them. The later tests cover rows that move during a click, accessible names, and widgets
 * made from the application's own inputs.
 */
import axe from 'axe-core';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Checkboxset } from 'kxs/kxcheckboxset';
import { createWidget } from 'kxs/kxcomponentcore';
import { observable, observableArray } from 'kxs/kxobservable';
import { clickAt, useTestPage } from 'kxs/kxtestpage';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxlabel';
import { Radioset } from 'kxs/kxradioset';

const page = useTestPage();

const days = `
  <kx-option value="mon">Monday</kx-option>
  <kx-option value="tue">Tuesday</kx-option>
  <kx-option value="wed">Wednesday</kx-option>`;

const inputs = (element: Element) => [...element.querySelectorAll('input')];
/**
 * Reads the `checked` property of the inputs, so it tells what is shown, which can differ from the
 * set's value.
 */
const getCheckedValues = (element: Element) =>
  inputs(element).flatMap(({ checked, value }) => (checked ? [value] : []));
/**
 * Throws for a missing input, so that a test fails with the index instead of a later type error.
 */
const input = (element: Element, index = 0) => {
  const found = inputs(element)[index];
  if (!found) throw new Error(`There is no input at ${index}.`);
  return found;
};
/** Visible texts of the choices. */
const text = (element: HTMLElement) => element.innerText.split('\n').filter(Boolean);

/**
 * Returns the array that the listener keeps filling, so a test can call this first and compare
 * after its actions.
 */
function recordChanges(element: HTMLElement): readonly string[] {
  const events: string[] = [];
  element.addEventListener('valueChanged', (event) => {
    if (!(event instanceof CustomEvent)) return;
    // The second word is the type of the browser event behind the change. It's `undefined` if the
    // application assigned the value, as in `["tue"] undefined`.
    events.push(`${JSON.stringify(event.detail.value)} ${event.detail.originalEvent?.type}`);
  });
  return events;
}

describe('a set of checkboxes', () => {
  it('has the checked values as its value, in the order of the choices', async () => {
    const element = await page.show(`<kx-checkboxset>${days}</kx-checkboxset>`, { value: ['wed'] });
    const events = recordChanges(element);
    expect(getCheckedValues(element)).toEqual(['wed']);
    // Clicks the first label, Monday. It's chosen after Wednesday but comes first in the value,
    // since the value follows the order of the choices.
    await userEvent.click(page.host.querySelector('label') ?? page.host);
    expect(element.value).toEqual(['mon', 'wed']);
    element.value = ['tue'];
    expect(getCheckedValues(element)).toEqual(['tue']);
    expect(events).toEqual(['["mon","wed"] change', '["tue"] undefined']);
  });

  it('is shown as a switch if there is only one choice', async () => {
    const data = { value: observable<readonly string[]>([]), label: observable('Critical deal') };
    await page.bind(
      '<kx-checkboxset value="{{value}}"><kx-option value="true"><kx-bind-text value="[[label]]"></kx-bind-text></kx-option></kx-checkboxset>',
      data,
    );
    const element = page.find('kx-checkboxset');
    expect(element.classList.contains('kx-checkboxset-single')).toBe(true);
    await userEvent.click(input(element));
    // The bound list gets the string 'true' from the option's `value` attribute, not a boolean.
    expect(data.value.value).toEqual(['true']);
    data.value.value = [];
    // Changes only the text inside the option. The set has to show it without new options.
    data.label.value = 'Critical';
    await page.settle();
    expect([getCheckedValues(element), text(element)]).toEqual([[], ['Critical']]);
  });

  it('shows only the checked options while it is read-only', async () => {
    const element = await page.show(
      `<kx-checkboxset class="kx-choice-direction-row" readonly>${days}</kx-checkboxset>`,
      {
        value: ['wed', 'gone', 'mon'],
        translations: { readonlyNoValue: 'None' },
      },
    );
    // The value is `['wed', 'gone', 'mon']`. No option has 'gone', so it's skipped, and the others
    // appear in the order of the options with a separator between them. The inputs are taken out
    // of the document, hence the empty list.
    expect([text(element).join(''), inputs(element)]).toEqual(['Monday, Wednesday', []]);
    expect(await element.validate()).toBe('valid');
    element.value = [];
    expect(text(element)).toEqual(['None']);
    element.value = ['tue'];
    element.readonly = false;
    // The value was assigned while there were no inputs to check, so the inputs have to pick it up
    // when they return.
    expect([text(element), getCheckedValues(element)]).toEqual([['Monday', 'Tuesday', 'Wednesday'], ['tue']]);
  });

  it('requires a choice, and keeps its last valid value when the user unchecks everything', async () => {
    const element = await page.show(`<kx-checkboxset required>${days}</kx-checkboxset>`, { value: ['mon'] });
    await userEvent.click(input(element));
    // Unchecking Monday leaves nothing chosen, which `required` rejects. The inputs show the
    // rejected state while `value` stays `['mon']`.
    expect([element.valid, element.value, getCheckedValues(element)]).toEqual(['invalidShown', ['mon'], []]);
    await userEvent.click(input(element, 1));
    // The new value starts from what the inputs show, not from the last valid value, so it's
    // `['tue']` and not `['mon', 'tue']`.
    expect([element.valid, element.value]).toEqual(['valid', ['tue']]);
  });

  it('updates its choices when the rows of its data provider or its options change', async () => {
    // Makes rows whose key differs from their label: 'Dairy' becomes `{ id: 'dairy', name: 'Dairy'
    // }`.
    const rows = (...names: readonly string[]) => names.map((name) => ({ id: name.toLowerCase(), name }));
    const element = await page.show('<kx-checkboxset></kx-checkboxset>', {
      value: ['dairy'],
      optionsKeys: { value: 'id', label: 'name' },
      options: new ArrayDataProvider(rows('Dairy', 'Meat'), { keyAttributes: 'id' }),
    });
    expect([text(element), getCheckedValues(element)]).toEqual([['Dairy', 'Meat'], ['dairy']]);
    // Focuses Meat at index 1. In the next rows Meat is at index 2, and the focus has to follow it
    // there although the options are replaced.
    input(element, 1).focus();
    element.options = new ArrayDataProvider(rows('Fish', 'Bread', 'Meat'), { keyAttributes: 'id' });
    await page.settle();
    expect(document.activeElement).toBe(input(element, 2));
    element.options = new ArrayDataProvider(rows('Fish'), { keyAttributes: 'id' });
    await page.settle();
    // Neither the focused Meat nor the chosen Dairy exists any more. The focus goes to the choice
    // that is left, while the value is kept.
    expect([text(element), element.value]).toEqual([['Fish'], ['dairy']]);
    expect(document.activeElement).toBe(input(element));
    element.options = new ArrayDataProvider<object>([], { keyAttributes: 'id' });
    await page.settle();
    // With no choices left, the element itself holds the focus, so that the user doesn't lose
    // their place.
    expect(document.activeElement).toBe(element);
    element.options = new ArrayDataProvider(rows('Fish'), { keyAttributes: 'id' });
    await page.settle();
    // As soon as there is a choice again, it gets the focus, and the element must not stay behind
    // as an extra tab stop.
    expect([document.activeElement, element.hasAttribute('tabindex')]).toEqual([input(element), false]);

    const names = observable(['Cork']);
    await page.bind(
      `<kx-checkboxset id="bound"><kx-bind-for-each data="[[names]]"><template data-kx-as="town">
        <kx-option value="[[town.data]]"><kx-bind-text value="[[town.data]]"></kx-bind-text></kx-option>
      </template></kx-bind-for-each></kx-checkboxset>`,
      { names },
    );
    names.value = ['Cork', 'Kerry'];
    await page.settle();
    // The binding first inserts the options and the set then notices them, so the test polls for
    // the inputs.
    await expect.poll(() => inputs(page.find('#bound')).length).toBe(2);
    input(page.find('#bound')).focus();
    // Removes Cork, whose input has the focus. It has to move to Kerry.
    names.value = ['Kerry'];
    await page.settle();
    await expect.poll(() => inputs(page.find('#bound')).length).toBe(1);
    expect(document.activeElement).toBe(input(page.find('#bound')));
  });
});

describe('a set of radio buttons', () => {
  it('has a single value, which arrow keys change', async () => {
    const element = await page.show(`<kx-radioset>${days}</kx-radioset>`, { value: 'tue' });
    const events = recordChanges(element);
    element.focus();
    // Focusing the set goes to the checked radio button, Tuesday, and not to the first one.
    expect(document.activeElement).toBe(input(element, 1));
    await userEvent.keyboard('{ArrowDown}');
    expect([element.value, getCheckedValues(element), events]).toEqual(['wed', ['wed'], ['"wed" change']]);
    element.readonly = true;
    expect(text(element)).toEqual(['Wednesday']);
  });

  it('compares values by their contents', async () => {
    // The attribute is parsed into an array that is a different object from the assigned `[1]`, so
    // a comparison by identity would find no choice.
    const element = await page.show('<kx-radioset><kx-option value="[1]">1</kx-option></kx-radioset>', { value: [1] });
    expect(element.getNodeBySubId({ subId: 'kx-radioset-radio', value: [1] })).toBe(input(element));
    expect(input(element).checked).toBe(true);
  });
});

/**
 * Ways to press a choice that leave time between press and release. Both last longer than the 30
 * ms after which the test below adds a row, so the row arrives while the choice is held.
 */
const presses = {
  click: (choice: Element) => userEvent.click(choice, { delay: 150 }),
  Space: async (choice: HTMLElement) => {
    choice.focus();
    await userEvent.keyboard('[Space>]');
    await new Promise((resolve) => setTimeout(resolve, 100));
    await userEvent.keyboard('[/Space]');
  },
};

it.each([
  ['kx-checkboxset', ['meat']],
  ['kx-radioset', 'meat'],
] as const)(
  '%s chooses the option that the user has seen, even if another one has just moved it',
  async (tag, value) => {
    const rows = observableArray(['dairy', 'meat'].map((id) => ({ id })));
    const options = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const element = await page.show(`<${tag}></${tag}>`, { options, optionsKeys: { value: 'id', label: 'id' } });
    await page.look();
    // Measures Meat before the rows change. The click below goes to this old place, although
    // 'fish' has moved Meat from index 1 to index 2 by then.
    const { left, top } = input(element, 1).getBoundingClientRect();
    rows.unshift({ id: 'fish' });
    await expect.poll(() => text(element)).toHaveLength(3);
    await clickAt(left + 5, top + 5);
    await page.settle();
    expect([element.value, getCheckedValues(element)]).toEqual([value, ['meat']]);
  },
);

it.each([
  ['kx-checkboxset', 'click', ['meat']],
  ['kx-checkboxset', 'Space', ['meat']],
  ['kx-radioset', 'click', 'meat'],
] as const)(
  '%s chooses the pressed choice even if the rows change before the release (%s)',
  async (tag, way, value) => {
    const rows = observableArray(['dairy', 'meat'].map((id) => ({ id })));
    const options = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const element = await page.show(`<${tag}></${tag}>`, { options, optionsKeys: { value: 'id', label: 'id' } });
    const add = () => setTimeout(() => rows.unshift({ id: 'fish' }), 30);
    // `once` matters, since a second event would add a second 'fish' row.
    element.addEventListener(way === 'click' ? 'pointerdown' : 'keydown', add, { once: true });
    await presses[way](input(element, 1));
    await expect.poll(() => [text(element), element.value]).toEqual([['fish', 'dairy', 'meat'], value]);
  },
);

it.each([
  ['kx-radioset', 'mon'],
  ['kx-checkboxset', ['mon']],
])('a required value of a %s counts as missing when its choice is removed', async (tag, value) => {
  await page.show(`<${tag} required>${days}</${tag}>`);
  const set = Object.assign(page.find(tag), { value });
  // The element's type isn't known for a `tag` that is a plain string, so the method is called
  // through `Reflect`.
  const validate = () => Reflect.apply(Reflect.get(set, 'validate'), set, []);
  expect(await validate()).toBe('valid');
  // Removes the first option, Monday, which is the chosen one. Tuesday and Wednesday remain, so
  // the set has choices but none that shows the value. The value itself is kept.
  page.find('kx-option').remove();
  await page.settle();
  expect([await validate(), Reflect.get(set, 'value')]).toEqual(['invalid', value]);
});

it('checkbox and radio sets have accessible names', async () => {
  await page.show(`<div>
    <kx-checkboxset label-hint="Days">${days}</kx-checkboxset>
    <kx-checkboxset><kx-option value="true">Critical deal</kx-option></kx-checkboxset>
    <kx-label for="days">Day</kx-label><kx-radioset id="days" required>${days}</kx-radioset>
    <kx-checkboxset label-hint="Days" readonly value='["mon"]'>${days}</kx-checkboxset></div>`);
  const { violations } = await axe.run(page.host);
  // Maps the violations to short texts, so that a failure names the rule and the first element
  // that breaks it.
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)).toEqual([]);
  const names = [...page.host.querySelectorAll('[role]')].map((group) =>
    document.getElementById(group.getAttribute('aria-labelledby') ?? '')?.textContent?.trim(),
  );
  // There are four sets but three names, because the read-only set has no role. The single
  // checkbox has no label for the group, so its name is undefined.
  expect(names).toEqual(['Days', undefined, 'Day']);
});

describe('a set made from plain inputs', () => {
  // Covers labels that refer to an input by `for` as well as one that contains its input. The
  // shared `name` makes the inputs one set.
  const markup = `<div id="days"><input type="checkbox" name="day" id="mon" value="mon" checked>
    <label for="mon">Monday</label><input type="checkbox" name="day" id="tue" value="tue">
    <label for="tue">Tuesday</label><label><input type="checkbox" name="day" value="wed" disabled> Wednesday</label></div>`;

  it('takes over the inputs of the application, and restores them when it is destroyed', async () => {
    const element = await page.show(markup);
    // Ignores white space and empty `class` attributes, which are left behind when the last class
    // is removed. The markup contains attributes but not the current `checked` state, so that
    // isn't compared.
    const getMarkup = () => element.innerHTML.replaceAll(/\s+|class=""/g, '');
    const before = getMarkup();
    const set = createWidget(Checkboxset, element, {});
    // The value comes from the `checked` attribute in the markup, and the third input stays
    // disabled although the set is enabled.
    expect([set.option('value'), input(element, 2).disabled]).toEqual([['mon'], true]);
    await userEvent.click(page.find('label[for=tue]'));
    expect(set.option('value')).toEqual(['mon', 'tue']);
    set.option('value', ['tue']);
    set.option('readOnly', true);
    expect(text(element)).toEqual(['Tuesday']);
    set.option('readOnly', false);
    expect([getCheckedValues(element), input(element).disabled]).toEqual([['tue'], false]);
    set.destroy();
    expect(getMarkup()).toBe(before);
  });

  it('describes itself as required, because checkboxes do not support aria-required', async () => {
    // `replace` with a string changes only the first match, which is the opening tag of the set.
    await page.show(`<label id="name">Days</label>${markup.replace('<div', '<div aria-labelledby="name"')}`);
    const element = page.find('#days');
    const set = createWidget(Checkboxset, element, { required: true });
    // Returns the `title` of the element that describes the set, or undefined if there is none.
    const getDescription = () => document.getElementById(element.getAttribute('aria-describedby') ?? '')?.title;
    expect(getDescription()).toBe('Required');
    set.option('required', false);
    expect(element.hasAttribute('aria-describedby')).toBe(false);
    set.destroy();
  });

  it('has a single value if it contains radio buttons', async () => {
    const element = await page.show(markup.replaceAll('checkbox', 'radio'));
    const set = createWidget(Radioset, element, { value: 'tue' });
    const [first] = set.getNodeBySubId({ subId: 'kx-radioset-inputs' });
    // The given value 'tue' wins over the `checked` attribute of 'mon' in the markup.
    expect([getCheckedValues(element), first?.id]).toEqual([['tue'], 'mon']);
    await userEvent.click(page.find('label'));
    expect(set.option('value')).toBe('mon');
  });
});
