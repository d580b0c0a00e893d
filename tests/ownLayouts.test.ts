/*
 * Starts the server with a changed copy of the sample definition, and then uses an opportunity's
 * page, its form, the contact picker and the account behind a link. The changes are made in one
 * function before the server starts, and the journey looks for their effects: parts that must
 * appear, and buttons that must be missing. Missing parts are counted without waiting, so those
 * checks come after a wait for something that is drawn on the same screen.
 */
import { sampleSeed } from 'crm-server';
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

/**
 * These interfaces describe just the parts that the test reads or changes. Properties without
 * `readonly` are the ones that get replaced as a whole.
 */
interface FieldSet {
  readonly id: string;
  props: object;
  /**
   * The open index signature lets a new field carry further facts, such as `itemType`.
   */
  readonly fields: { name: string; props?: object; [fact: string]: unknown }[];
}
interface Layout {
  id: string;
  expression?: string;
  readonly fieldSets: FieldSet[];
  readonly contextualActions: { id: string }[];
}
interface Feature {
  readonly id: string;
  readonly name: string;
  readonly views: { type: string; layouts: Layout[] }[];
  readonly children: { readonly name: string; views: Feature['views'] }[];
}
interface Definition {
  readonly typeLib: {
    readonly types: { type: { id: string; relationships: { sourceKey: string }[] } }[];
    readonly resources: {
      opportunities: { children: { Note: { attributes: { name: string; updatable?: boolean }[] } } };
    };
  };
  readonly features: Feature[];
  readonly actions: object[];
}

/**
 * Throws instead of returning undefined, so a sample that has lost a part fails here, and not
 * later as a puzzling timeout in the browser.
 */
function find<Item>(items: readonly Item[] | undefined, isWanted: (item: Item) => boolean): Item {
  const item = items?.find(isWanted);
  if (!item) throw new Error('The sample definition lacks this part');
  return item;
}

/**
 * Takes the first layout of the view, and throws if the view has none.
 */
const findLayout = ({ views }: Pick<Feature, 'views'>, type: string) =>
  find(find(views, (view) => view.type === type).layouts, () => true);

/** The sample definition, with features that other companies use in theirs. */
function createOwnDefinition() {
  // Going through JSON makes a deep copy. Without it, the changes below would also alter
  // `sampleSeed` for its other users.
  const definition: Definition = JSON.parse(JSON.stringify(sampleSeed.app?.definition));
  const deals = find(definition.features, ({ id }) => id === 'opportunities');
  const page = findLayout(deals, 'Mobile.Detail');
  const form = findLayout(deals, 'Mobile.Edit');
  // The form and the page share this one object until the JSON copy at the end separates them, so
  // a change to it in between would show up in both.
  form.fieldSets.push(find(page.fieldSets, ({ id }) => id === 'tasks'));
  find(form.fieldSets, ({ id }) => id === 'form').props = { template: 'a later style' };
  // Moves the first field set to the end: `[a, b, c]` becomes `[b, c, a]`. Code below therefore
  // has to look field sets up by what they contain, not by position.
  page.fieldSets.push(...page.fieldSets.splice(0, 1));

  const people = findLayout(
    find(deals.children, ({ name }) => name === 'OpportunityContact'),
    'Mobile.List',
  );
  const JobTitle = { targetEntity: 'contacts', sourceKey: 'PERPartyId', targetKey: 'PartyId' };
  // The field names its target and both keys itself, which matters because the matching
  // relationship is removed from the type below.
  people.fieldSets[0]?.fields.push({ name: 'JobTitle', itemType: 'tertiaryItem', props: JobTitle });
  // Removes the type's relationship to contacts by this key. Only one by another key is left.
  const { type } = find(definition.typeLib.types, ({ type }) => type.id === 'Opportunity');
  type.relationships = type.relationships.filter(({ sourceKey }) => sourceKey !== 'OpportunityContact.PERPartyId');
  // The id ties this entry to the action that is added to the definition on the next line, so both
  // must stay the same.
  people.contextualActions.push({ id: 'makePrimary' });
  definition.actions.push({ id: 'makePrimary', iconId: 'flag', labelId: 'labels.Primary', value: 'PRIMARY' });

  // Notes without privacy, and products that the app can't edit.
  const { attributes } = definition.typeLib.resources.opportunities.children.Note;
  find(attributes, ({ name }) => name === 'VisibilityCode').updatable = false;
  const products = find(deals.children, ({ name }) => name === 'ChildRevenue');
  // Taking away the edit view is what should leave the products without an "Add" button in the
  // journey.
  products.views = products.views.filter(({ type }) => type !== 'Mobile.Edit');

  // One rule is a constant and the other an expression over the record's values, so both kinds are
  // tried. The journey expects a button for the account but none for the main contact.
  const drilldownRules = { TargetPartyName: false, PrimaryContactPartyName: "@StatusCode == 'OPEN'" };
  for (const [name, disableDrilldown] of Object.entries(drilldownRules)) {
    const { fields } = find(page.fieldSets, (set) => set.fields.some((field) => field.name === name));
    const field = find(fields, (each) => each.name === name);
    // Keeps the field's other props. Spreading undefined adds nothing, so a field without props
    // works too.
    field.props = { ...field.props, disableDrilldown };
  }
  // When a user follows a link to an account, its values aren't known yet, so no expression can select a layout.
  const accounts = find(definition.features, ({ id }) => id === 'accounts');
  const { layouts } = find(accounts.views, ({ type }) => type === 'Mobile.Detail');
  const fullLayout = find(layouts, () => true);
  // Keeps only the first field set, and has an id of its own to tell it from the full layout.
  const headLayout = { ...fullLayout, id: 'head', fieldSets: fullLayout.fieldSets.slice(0, 1) };
  // One layout gives way to two: `[full, other]` becomes `[full with an expression, head, other]`.
  // The conditional layout stands before its substitute.
  layouts.splice(0, 1, { ...fullLayout, expression: "@OrganizationName != ''" }, headLayout);
  // Phones ignore a definition with a version that they already have.
  return JSON.parse(JSON.stringify({ ...definition, applicationVersion: 'own' }));
}

/**
 * Searches both the record's page and the form, so the same helper serves both screens. If several
 * strips contain the title, the first in the document counts.
 */
const strip = (page: Page, title: string): Locator =>
  page.locator('#summary-page, #edit-view').locator('.vkm-strip').filter({ hasText: title }).first();
const cardsOf = (page: Page, title: string) => strip(page, title).locator('.strip-row');

test("all features of a company's own layouts work on a record's page and in its form", journeyTimeout, () =>
  withList(
    async (list, { page, server }) => {
      const form = page.locator('#edit-view');
      const title = 'Freezer retrofit, Mallow plant';
      await list.open('Opportunities');
      await list.card(title).click();
      // The job title comes from the contact's own record, and must appear at the first visit.
      await cardsOf(page, 'Contacts').getByText('Plant manager').waitFor();
      await page.getByRole('button', { name: 'Account', exact: true }).waitFor();
      // `count` doesn't wait. Before the account's button was there, 0 could merely mean that
      // nothing had been drawn yet.
      expect(await page.getByRole('button', { name: 'Main contact', exact: true }).count()).toBe(0);

      await page.locator('#summary-page').getByRole('button', { name: 'Edit', exact: true }).first().click();
      await cardsOf(page, 'Contacts').getByText('Plant manager').waitFor();
      await form.getByLabel('Comments').fill('Bring samples');
      await list.press('Add contacts');
      await page.locator('.vkm-modal:visible').getByText('Choose from a list').click();
      const newContact = page.locator('#picker-view .picker-list > li').first();
      // The name is read while the picker still shows it, and later finds the new card among the
      // contacts.
      const name = await newContact.locator('.selector-card-primary-item').innerText();
      await newContact.click();
      await page.locator('#picker-view').getByRole('button', { name: /^Add/ }).click();
      const added = cardsOf(page, 'Contacts').filter({ hasText: name });
      await added.locator('.card-contextual-actions').click();
      await page.locator('.vkm-modal:visible').getByText('Main', { exact: true }).click();
      await added.getByText('Main contact').waitFor();
      // Only one contact may carry the mark, so making another one the main contact must take it
      // from any earlier one.
      await expect.poll(() => cardsOf(page, 'Contacts').getByText('Main contact').count()).toBe(1);

      // Counted before a task is added, so the check below proves that the form already listed
      // existing tasks.
      const taskCount = await cardsOf(page, 'Tasks').count();
      await list.press('Add tasks');
      await form.getByLabel('Subject').fill('Call the plant');
      await list.press('Save');
      await cardsOf(page, 'Tasks').getByText('Call the plant').waitFor();
      expect(taskCount).toBeGreaterThan(0);
      // The first "Save" stored only the task and led back to the opportunity's form, where text
      // that isn't saved yet must have survived.
      expect(await form.getByLabel('Comments').inputValue()).toBe('Bring samples');
      await list.press('Save');
      await page.locator('#summary-page').getByRole('heading', { name: title }).waitFor();
      await cardsOf(page, 'Tasks').getByText('Call the plant').waitFor();
      // Builds the text anew at each poll, so requests that arrive later are found as well.
      // Requests without a body become `null` in the array.
      const hasSent = () => JSON.stringify(server.requests.all.map(({ body }) => body)).includes('Bring samples');
      await expect.poll(hasSent).toBe(true);

      const addTo = (section: string) => strip(page, section).getByRole('button', { name: 'Add', exact: true });
      expect(await addTo('Products').count()).toBe(0);
      await addTo('Notes').click();
      await page.getByRole('button', { name: 'General', exact: true }).waitFor();
      // Notes without privacy offer no choice to share them. The wait for "General" makes sure
      // that the note's form is there before this counts.
      expect(await page.getByRole('button', { name: 'Shared', exact: true }).count()).toBe(0);
      await list.press('Back');

      await page.getByRole('button', { name: 'Account', exact: true }).click();
      await strip(page, 'Contacts').getByText('Show all').waitFor();
    },
    { server: { seed: { ...sampleSeed, app: { ...sampleSeed.app, definition: createOwnDefinition() } } } },
  ),
);
