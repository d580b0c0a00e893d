import type { Random } from 'definition';
import type { Locator } from 'playwright';
import type { Outcome, Values } from './formLedger.ts';
import type { TrialWindow } from './trialWindow.ts';

interface FormKind {
  /** Name in the menu. */
  readonly list: string;
  readonly title: string;
  /** The attributes that the trial changes, by label. */
  readonly fields: Readonly<Record<string, string>>;
}

export const formKinds = {
  accounts: {
    list: 'Accounts',
    title: 'OrganizationName',
    fields: { 'Next step': 'NextStep', Email: 'EmailAddress', Employees: 'EmployeesTotal' },
  },
  opportunities: { list: 'Opportunities', title: 'Name', fields: { Comments: 'Comments' } },
} satisfies Readonly<Record<string, FormKind>>;

export type FormResource = keyof typeof formKinds;

const valueFor = (attribute: string, count: number): string | number => {
  if (attribute === 'EmailAddress') return `write${count}@corvane.example`;
  return attribute === 'EmployeesTotal' ? 1000 + count : `Write ${count}`;
};

/** Fills in forms like a user, with only the information on the screen. */
export class FormUser {
  #count = 0;

  constructor(
    readonly window: TrialWindow,
    private readonly random: Random,
  ) {}

  get #form(): Locator {
    return this.window.page.locator('#edit-view');
  }

  /** Opens a list, and returns the titles of its records. */
  async openList(resource: FormResource): Promise<readonly string[]> {
    await this.window.list.open(formKinds[resource].list);
    return this.window.list.waitForTitles();
  }

  async openNew(title: string): Promise<void> {
    await this.window.list.press(/^Create/);
    await this.#form.getByLabel('Name', { exact: true }).fill(title);
  }

  async openExisting(title: string): Promise<void> {
    await this.window.list.card(title).click();
    await this.window.page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
  }

  /** Changes some fields, and returns the values that the record should have after saving. */
  async change(resource: FormResource): Promise<Values> {
    const all = Object.entries(formKinds[resource].fields);
    const chosen = all.filter(() => this.random.chance(0.6));
    const values: Record<string, unknown> = {};
    for (const [label, attribute] of chosen.length > 0 ? chosen : all.slice(0, 1)) {
      this.#count++;
      values[attribute] = valueFor(attribute, this.#count);
      await this.#form.getByLabel(label, { exact: true }).fill(String(values[attribute]));
    }
    return values;
  }

  /** Goes back, and discards the changes. */
  async goBack(): Promise<void> {
    await this.window.list.press('Back');
    await this.window.list.press('Discard');
    await this.#form.waitFor({ state: 'detached' });
  }

  async save(): Promise<Outcome> {
    return (await this.#pressUntilClosed('#edit-view', () => this.pressSave())) ? 'saved' : 'unknown';
  }

  /** Adds a note to a record in the visible list. */
  async writeNote(title: string): Promise<readonly [text: string, outcome: Outcome]> {
    const { page, list } = this.window;
    const text = `Note ${++this.#count}`;
    await list.card(title).click();
    const notes = page.locator('#summary-page .vkm-strip').filter({ hasText: 'Notes' }).first();
    await notes.getByRole('button', { name: 'Add', exact: true }).click();
    await page.getByRole('textbox', { name: 'Note text' }).fill(text);
    const isSaved = await this.#pressUntilClosed('#editableDiv', () => list.press('Create'));
    return [text, isSaved ? 'saved' : 'unknown'];
  }

  /** Presses the button until the screen with this element closes. After a few refusals, discards the changes. */
  async #pressUntilClosed(element: string, press: () => Promise<void>): Promise<boolean> {
    const { page, list } = this.window;
    const refusal = page.locator('kx-message').filter({ hasText: 'Couldn’t save' });
    const closedScreen = page.locator(`body:not(:has(${element}))`);
    for (let attemptsLeft = 3; attemptsLeft > 0; attemptsLeft--) {
      await press();
      await refusal.or(closedScreen).first().waitFor();
      if ((await page.locator(element).count()) === 0) return true;
      await refusal.getByRole('button', { name: 'close' }).click();
    }
    await list.press('Back');
    await list.press('Discard');
    await closedScreen.waitFor();
    return false;
  }

  pressSave(): Promise<void> {
    return this.#form.getByRole('button', { name: 'Save', exact: true }).click();
  }
}
