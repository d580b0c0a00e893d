/*
 * Measures how quickly date fields appear in a form and how quickly an open calendar changes its
 * month. The first measurement compares them with text fields, and the second with a bare table of
 * the same kind of content. Both read heights after their changes, which includes the browser's
 * layout in the time.
 */
import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { measure } from './harness.ts';
import 'kxs/kxdatetimepicker';
import 'kxs/kxinputtext';

const whenReady = () => Context.getPageContext().getBusyContext().whenReady();

function createForm(): HTMLElement {
  const form = document.createElement('main');
  form.dataset.kxBindingProvider = 'none';
  document.body.append(form);
  return form;
}

async function open(form: HTMLElement, tag: 'kx-input-date' | 'kx-input-text'): Promise<number> {
  for (let index = 0; index < 30; index++) {
    const element = document.createElement(tag);
    form.append(element);
    // The check also tells TypeScript that `setProperties` exists. Both kinds of field get the
    // same date, which is plain text for the text field.
    if (element instanceof BridgedElement) element.setProperties({ labelHint: `Field ${index}`, value: '2026-03-10' });
  }
  await whenReady();
  return form.offsetHeight;
}

// Doesn't include calendars, which are created when they are first opened.
measure({
  name: 'inputs/open a form of 30 date fields',
  goal: 1.5,
  prepare: createForm,
  work: (form) => open(form, 'kx-input-date'),
  baseline: (form) => open(form, 'kx-input-text'),
  cleanUp: (form) => form.remove(),
});

/**
 * Six weeks of seven days, so 42 cells with a link in each.
 */
const days = Array.from({ length: 6 }, () => `<tr>${'<td><a href="#">10</a></td>'.repeat(7)}</tr>`).join('');

// Holding down the key changes the month in every frame, so each change has about 16 ms.
measure({
  name: 'inputs/change 10 months by holding a key',
  limit: 160,
  async prepare() {
    const form = createForm();
    const field = document.createElement('kx-input-date');
    form.append(field);
    // The field has to be ready before `show` is called, and the calendar has to be ready before
    // it can receive keys.
    await whenReady();
    field.show();
    await whenReady();
    return { form, field };
  },
  work() {
    let height = 0;
    for (let change = 0; change < 10; change++) {
      // Looks for the calendar again before and after each key, so nothing depends on the same
      // table surviving a change of month. If there is no calendar, the height doesn't grow.
      const table = document.querySelector<HTMLElement>('.kx-datepicker-calendar');
      table?.dispatchEvent(new KeyboardEvent('keydown', { key: 'PageDown', bubbles: true, cancelable: true }));
      height += document.querySelector<HTMLElement>('.kx-datepicker-calendar')?.offsetHeight ?? 0;
    }
    return height;
  },
  baseline({ form }) {
    const table = document.createElement('table');
    form.append(table);
    let height = 0;
    for (let change = 0; change < 10; change++) {
      // Parses and builds all cells again for each month, and the next line lays them out.
      table.innerHTML = days;
      height += table.offsetHeight;
    }
    return height;
  },
  async cleanUp({ form, field }) {
    // Closes the calendar and waits until that is done before the form and its field disappear.
    field.hide();
    await whenReady();
    form.remove();
  },
});
