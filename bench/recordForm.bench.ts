import { createSeed, type Seed } from 'crm-server';
import { measureOnce } from './harness.ts';
import { median } from './report.ts';
import { tapAndWait, withPhone } from './slowPhone.ts';

const fields = 60;
/** Time until a form is usable, and duration of a frame, in milliseconds. */
const [usable, frame] = [500, 17];

const addedNames = Array.from({ length: fields }, (_, index) => `Detail${index + 1}`);

/** Creates a company whose account form has as many fields as `fields` says. */
function createLongFormSeed(): Seed {
  const seed = createSeed();
  const addFields = (_key: string, value: unknown): unknown => {
    const { id, fields: formFields, fieldSets, accounts } = Object(value);
    if (id === 'AccountDetail')
      return { ...Object(value), fields: [...formFields, ...addedNames.map((name) => ({ id: name }))] };
    if (id === 'AccountForm') {
      const [{ fields: shown, ...section }, ...others] = fieldSets;
      const allFields = [...shown, ...addedNames.map((name) => ({ name, selectedDisplayType: 'text' }))].slice(
        0,
        fields,
      );
      return { ...Object(value), fieldSets: [{ ...section, fields: allFields }, ...others] };
    }
    if (!accounts?.attributes) return value;
    const attributes = [...accounts.attributes, ...addedNames.map((name) => ({ name, type: 'string', label: name }))];
    return { ...Object(value), accounts: { ...accounts, attributes } };
  };
  // Phones contain the packaged definition, and only fetch one with another version.
  const definition = { ...JSON.parse(JSON.stringify(seed.app?.definition), addFields), applicationVersion: 'wordy' };
  return { ...seed, app: { ...seed.app, definition } };
}

/** Runs in the page. Returns the time from a keystroke until the form has drawn its effects. */
async function write(field: HTMLElement | SVGElement): Promise<number> {
  if (!(field instanceof HTMLInputElement)) throw new Error('The field is not an input');
  await new Promise(requestAnimationFrame);
  const start = performance.now();
  field.value += 'x';
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // Forces the layout of the changes.
  field.getBoundingClientRect();
  return performance.now() - start;
}

// Baseline: opening the record's page, which the user does before opening the form.
measureOnce({ name: `records/open a form of ${fields} fields on a slow phone`, limit: usable }, () =>
  withPhone(async ({ page }) => {
    const [work, baseline]: [number[], number[]] = [[], []];
    for (let round = 0; round < 5; round++) {
      const card = page.locator('.record-list .card-primary-item').first();
      await card.tap({ trial: true });
      baseline.push(await card.evaluate(tapAndWait, '#summary-page .summary-facts dd'));
      const edit = page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first();
      await edit.tap({ trial: true });
      await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
      work.push(await edit.evaluate(tapAndWait, '#edit-view kx-vkm-input-form input'));
      for (const screen of ['#edit-view', '#summary-page']) {
        // Two quick taps in the same place would count as one.
        await page.locator(screen).getByRole('button', { name: 'Back', exact: true }).press('Enter');
        await page.locator(screen).waitFor({ state: 'detached' });
      }
    }
    return { work: median(work), baseline: median(baseline) };
  }, createLongFormSeed()),
);

// Baseline: typing a letter in an input outside the form.
measureOnce({ name: `records/type a letter in a form of ${fields} fields on a slow phone`, limit: frame }, () =>
  withPhone(async ({ page }) => {
    await page.locator('.record-list .card-primary-item').first().tap();
    await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().tap();
    const field = page.locator('#edit-view').getByLabel('Name', { exact: true });
    await field.focus();
    await page.evaluate(() => document.body.append(document.createElement('input')));
    const plainInput = page.locator('body > input');
    const [work, baseline]: [number[], number[]] = [[], []];
    for (let letter = 0; letter < 20; letter++) {
      work.push(await field.evaluate(write));
      baseline.push(await plainInput.evaluate(write));
    }
    return { work: median(work), baseline: median(baseline) };
  }, createLongFormSeed()),
);
