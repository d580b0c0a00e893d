/*
 * Measures how long form fields take to appear and how quickly a select or combobox reacts to
 * typing. The first group draws 40 fields of one kind and compares them with 40 text fields. The
 * second opens a list of 5,000 rows, types into it, and compares that with a list of 25. Each
 * preparation adds its own `main` element to the page, and the clean-up removes it again.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { measure } from './harness.ts';
import 'kxs/kxinputtext';
import 'kxs/kxselectcombobox';
import 'kxs/kxselectsingle';

const untilReady = () => Context.getPageContext().getBusyContext().whenReady(60_000);
const createProvider = (count: number) => {
  // The value equals the position, so a field can select its district by its own index.
  const rows = Array.from({ length: count }, (_, index) => ({ label: `District ${index}`, value: index }));
  return new ArrayDataProvider(rows, { keyAttributes: 'value', textFilterAttributes: ['label'] });
};

function createForm(): HTMLElement {
  const form = document.createElement('main');
  form.dataset.kxBindingProvider = 'none';
  document.body.append(form);
  return form;
}

async function fill(form: HTMLElement, tag: string, getProperties: (position: number) => object): Promise<number> {
  form.replaceChildren();
  for (let index = 0; index < 40; index++) {
    const element = document.createElement(tag);
    form.append(element);
    if (element instanceof BridgedElement)
      element.setProperties({ labelHint: `Field ${index}`, ...getProperties(index) });
  }
  await untilReady();
  // Reading the height forces the browser to finish the layout, so its cost is part of the
  // measured time.
  return form.offsetHeight;
}

/**
 * All fields share this provider. It has 40 rows for 40 fields, so each field selects a different
 * one.
 */
const districts = createProvider(40);

const forms = [
  ['selects', 1.1, 'kx-select-single', (value: number) => ({ data: districts, value })],
  ['comboboxes', 1.5, 'kx-combobox-many', (value: number) => ({ options: districts, value: [value] })],
] as const;

// Selects create their filter and list when they are first opened, and their arrow is an image, so they are as fast as
// text fields. Comboboxes also draw an entry with a button for each value.
for (const [name, goal, tag, getProperties] of forms) {
  measure({
    name: `selects/open a form of 40 ${name}`,
    goal,
    prepare: createForm,
    work: (form) => fill(form, tag, getProperties),
    baseline: (form) => fill(form, 'kx-input-text', (index) => ({ value: `District ${index}` })),
    cleanUp: (form) => form.remove(),
  });
}

const typedTexts = ['d', 'di', 'dis', 'dist'];

type OpenList = { readonly page: HTMLElement; readonly input: HTMLInputElement };

async function openList(tag: 'kx-select-single' | 'kx-combobox-one', count: number): Promise<OpenList> {
  const page = createForm();
  const field = document.createElement(tag);
  page.append(field);
  const data = createProvider(count);
  // The two elements take their rows under different property names.
  field.setProperties({ labelHint: 'District', ...(tag === 'kx-select-single' ? { data } : { options: data }) });
  await untilReady();
  const input = page.querySelector('input');
  if (!input) throw new Error('The select has no field');
  input.click();
  await untilReady();
  return { page, input };
}

async function type(input: HTMLInputElement): Promise<void> {
  for (const text of typedTexts) {
    // Setting `value` in a script fires no event, so the `input` event is dispatched by hand.
    // Waiting after each text keeps the component from handling several letters at once.
    input.value = text;
    input.dispatchEvent(new Event('input', { bubbles: true }));
    await untilReady();
  }
}

// Types four letters. On a phone that is four times as slow, each may take 50 ms, regardless of the number of rows.
for (const [name, tag] of [
  ['look for a row among 5,000', 'kx-select-single'],
  ['suggest some of 5,000 options', 'kx-combobox-one'],
] as const) {
  // The limit covers all four letters: 50 ms here are about 200 ms on a phone that is four times
  // as slow, or 50 ms a letter.
  measure({
    name: `selects/${name}`,
    limit: 50,
    prepare: (side) => openList(tag, side === 'work' ? 5000 : 25),
    work: ({ input }) => type(input),
    baseline: ({ input }) => type(input),
    cleanUp: ({ page }) => page.remove(),
  });
}
