/*
 * Joins one generated account with the detail layout for accounts. The names of the layout's
 * fields decide which lists of lookups are offered, and the account's values become a sample row.
 * The row is then filled into the sections, and those same section objects are returned.
 */
import { createDemoData } from 'definition';
import type { FieldSetTemplate } from '../../../layout/layoutTemplate.ts';
import { getLayout, ViewTypes } from '../../../layout/viewConstructor.ts';
import { populateRowDataIntoDetailTemplates } from '../../../templates/fill/fillDetail.ts';
import { fieldsOf } from '../../../templates/templateItem.ts';
import { asSampleUser, sampleRow } from './sampleItems.ts';

/** Returns the sections of the first demo account's page, filled in the same way as in the app. */
export const sampleAccountPage = (): Promise<readonly FieldSetTemplate[]> =>
  asSampleUser(async () => {
    const { accounts, lookups } = createDemoData({ accounts: 1 });
    const layout = await getLayout('accounts', ViewTypes.DETAIL);
    const sections: readonly FieldSetTemplate[] = Array.isArray(layout) ? layout : [];
    // A field of a child section gets the child's name as a prefix, so field City of child Sites
    // gives the path Sites.City.
    const paths = sections.flatMap((section) =>
      section.kind === 'child'
        ? fieldsOf(section.template).map(({ name }) => `${section.child.name}.${name}`)
        : fieldsOf(section).map(({ name }) => name),
    );
    // Each path points to the same lookups, whatever the field is.
    const lists = Object.fromEntries(paths.map((path) => [path, { data: lookups }]));
    // The server wraps child collections in an object with `items`.
    const values = Object.entries(accounts?.[0] ?? {}).map(([name, value]) => [
      name,
      Array.isArray(value) ? { items: value } : value,
    ]);
    const row = await sampleRow('accounts', Object.fromEntries(values));
    populateRowDataIntoDetailTemplates(sections, row, { accounts: lists }, 'accounts');
    return sections;
  });
