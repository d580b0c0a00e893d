import { makeField } from 'app/kestrix-composites/kx-vkm/shared/field/formField.testing.ts';
import { Context } from 'kxs/kxcontext';
import { observable, observableArray } from 'kxs/kxobservable';
import { SimulatedPhone } from 'platform/simulated';
import { startCore } from 'vkcore';
import { measure } from './harness.ts';
import 'app/kestrix-composites/kx-vkm/input-form/index.ts';
import 'app/theme/index.css';

startCore(await new SimulatedPhone().start());

const displayTypes = ['text', 'selector', 'currency', 'multiLineText', 'email', 'percent', 'number', 'phone'];
const items = Array.from({ length: 80 }, (_, index) =>
  makeField(`Field ${index}`, `${index}`, { displayType: observable(displayTypes[index % displayTypes.length] ?? '') }),
);

function createPage(): HTMLElement {
  const page = document.createElement('main');
  page.dataset.kxBindingProvider = 'none';
  document.body.append(page);
  return page;
}

async function openForm(page: HTMLElement): Promise<number> {
  page.append(Object.assign(document.createElement('kx-vkm-input-form'), { items }));
  await Context.getPageContext().getBusyContext().whenReady();
  return page.offsetHeight;
}

function showPlainInputs(page: HTMLElement): number {
  for (const { name, value } of items) {
    const label = document.createElement('label');
    const input = document.createElement('input');
    label.className = 'vkm-field';
    input.className = 'vkm-field-value';
    input.value = String(value.peek());
    label.append(name, input);
    page.append(label);
  }
  return page.offsetHeight;
}

/** Resolves when the first fields are visible. The others follow later. */
async function showFirstFields(page: HTMLElement): Promise<number> {
  page.append(Object.assign(document.createElement('kx-vkm-input-form'), { items }));
  while (page.querySelectorAll('.kx-vkm-form-element-container').length < 10)
    await new Promise((resolve) => setTimeout(resolve));
  return page.offsetHeight;
}

const keystrokes = 20;

/** Types letters, each after the layout of the previous one. */
function typeLetters(page: HTMLElement): number {
  const input = page.querySelector('input');
  if (!input) throw new Error('There is no field to write in');
  let height = 0;
  for (let stroke = 0; stroke < keystrokes; stroke++) {
    input.value += 'x';
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    height += page.offsetHeight;
  }
  return height;
}

const countries = Array.from({ length: 250 }, (_, index) => ({
  TerritoryCode: 'IE',
  TerritoryShortName: `Country ${index}`,
}));

async function openCountry(page: HTMLElement): Promise<void> {
  const item = makeField('Country', null, { componentStyle: 'country', lovData: observableArray<unknown>(countries) });
  page.append(Object.assign(document.createElement('kx-vkm-input-text-select'), { item }));
  await Context.getPageContext().getBusyContext().whenReady();
}

/** Shows all countries, because the input is empty. */
function listCountries(page: HTMLElement): number {
  page.querySelector('input')?.focus();
  return page.offsetHeight;
}

// Phones are about four times as slow as this machine, so the limits are a quarter of what phones may take: 300 ms for
// the visible fields, a second for the whole form, and one frame for a keystroke.
measure({
  name: 'forms/show the first fields of 80',
  limit: 75,
  prepare: createPage,
  work: showFirstFields,
  baseline: showPlainInputs,
  cleanUp: (page) => page.remove(),
});

measure({
  name: 'forms/write 20 letters in a form of 80 fields',
  limit: 4 * keystrokes,
  async prepare(side) {
    const page = createPage();
    if (side === 'work') await openForm(page);
    else showPlainInputs(page);
    return page;
  },
  work: typeLetters,
  baseline: typeLetters,
  cleanUp: (page) => page.remove(),
});

measure({
  name: 'forms/open the list of 250 countries',
  limit: 25,
  async prepare(side) {
    const page = createPage();
    if (side === 'work') await openCountry(page);
    return page;
  },
  work: listCountries,
  baseline: showPlainInputs,
  cleanUp: (page) => page.remove(),
});

measure({
  name: 'forms/open a form of 80 fields',
  goal: 14.5,
  limit: 250,
  prepare: createPage,
  work: openForm,
  baseline: showPlainInputs,
  cleanUp: (page) => page.remove(),
});
