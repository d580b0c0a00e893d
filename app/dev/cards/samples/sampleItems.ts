/*
 * Supplies the sample fields, items and cards used by the other samples, in two ways. Simple
 * samples are built directly from values and need no definition. Realistic cards take the full
 * path: load the definition, act as a sample user, create rows from demo data, and fill the app's
 * own list template with them. That path changes session and local storage for a while and
 * restores it afterwards, so its calls must run one after another.
 */
import { applicationDefinition, createDemoData } from 'definition';
import { observable, observableArray } from 'kxs/kxobservable';
import { type model, services, util, webstore } from 'vkcore';
import { DefaultAppDefinitionProvider } from '../../../common/defaultAppDefinitionProvider.ts';
import type { ContextualAction } from '../../../layout/contextualAction.ts';
import type { LayoutField } from '../../../layout/layoutField.ts';
import type { SlotName } from '../../../layout/layoutTemplate.ts';
import { getChildLayout, getLayout, ViewTypes } from '../../../layout/viewConstructor.ts';
import { fillField } from '../../../templates/fill/fillField.ts';
import { populateRowDataIntoListTemplate } from '../../../templates/fill/fillList.ts';
import { isValues, type Values } from '../../../templates/record.ts';
import { fieldsOf, makeItem, type TemplateItem } from '../../../templates/templateItem.ts';
import { noLists } from '../../../templates/values/listsOfValues.ts';

const { FORCE_OFFLINE_KEY, USER_ACCESS_KEY, USER_SETTINGS_KEY } = util.Constants;

/** Creates a field that shows a value. `properties.rawDisplayType` sets its display type. */
export function sampleField(value: unknown, properties: Partial<LayoutField> = {}): LayoutField {
  // The value is stored under the final field name, so overriding name keeps both in step: name
  // 'Phone' gives { Phone: value, Currency: 'EUR' }. Currency fields find their currency through
  // currencyField. The name 'Currency' is taken, since EUR would overwrite the value.
  const field = {
    name: 'Value',
    rawDisplayType: 'text',
    showLabel: false,
    hidden: false,
    currencyField: 'Currency',
    ...properties,
  };
  fillField(field, { objectType: 'samples', values: { [field.name]: value, Currency: 'EUR' }, lovs: noLists });
  // Object.assign ignores undefined, so a field without dncFlag is returned as it was filled.
  return Object.assign(field, properties.dncFlag && { dncFlag: observable(true) });
}

/**
 * titleFieldName must match the default field name in sampleField, because the name is stored
 * under 'Value'.
 */
export const sampleAvatar = (name: string): LayoutField =>
  sampleField(name, { rawDisplayType: 'avatar', rendered: true, props: { titleFieldName: 'Value' } });

export const sampleActions: readonly ContextualAction[] = [
  { name: 'logCall', label: 'Log a call', icon: 'call_add', value: 'LOGACALL', type: 'regular' },
  { name: 'edit', label: 'Edit', icon: 'edit', value: 'EDIT', type: 'regular' },
];

export type SampleSlots = Readonly<Partial<Record<SlotName, LayoutField | string | number | undefined>>>;

/**
 * Creates a card item in any style, with a field or a plain value in each slot. The core must be started, but needs no
 * application definition.
 */
export function sampleItem(templateType: string, slots: SampleSlots): TemplateItem {
  // Undefined slots are left out, fields are used as they are, and strings and numbers are wrapped
  // in a field. An empty string still produces a field.
  const fields = Object.entries(slots).flatMap(([slot, content]) =>
    content === undefined ? [] : [[slot, typeof content === 'object' ? content : sampleField(content)]],
  );
  // Slots override the blank item, and the properties after them override both. Every sample item
  // has the key value 1, so keys cannot tell these items apart. Only a plain string in primaryItem
  // becomes the aria label; a field there leaves it empty.
  return {
    ...makeItem({}),
    ...Object.fromEntries(fields),
    templateType,
    itemKey: { name: 'Id', value: observable(1) },
    isFavorite: observable(false),
    ariaLabel: observable<unknown>(typeof slots.primaryItem === 'string' ? slots.primaryItem : ''),
  };
}

/** Loads the packaged application definition, unless the core has one. Cards need it to show a star for favorites. */
export async function loadSampleDefinition(): Promise<void> {
  if (services.MetadataProviderFactory.getCachedAppDefinition()) return;
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  const session = webstore.WebStoreFactory.getSessionStore();
  // The previous setting is remembered because the flag is forced on only while the definition
  // loads. The finally below restores it even if loading fails, and a flag that was never set ends
  // up as false.
  const wasOffline = session.get(FORCE_OFFLINE_KEY) === true;
  session.set(FORCE_OFFLINE_KEY, true);
  await services.MetadataProvider.getInstance().finally(() => session.set(FORCE_OFFLINE_KEY, wasOffline));
}

/**
 * Runs `work` as a sample user with all permissions, unless a user is signed in. The sample user is removed afterwards,
 * because the app uses the same storage.
 */
export async function asSampleUser<Result>(work: () => Promise<Result>): Promise<Result> {
  await loadSampleDefinition();
  // A signed-in user's settings are neither replaced nor deleted, since this returns before
  // anything is stored.
  if (services.UserSettingsProvider.getInstance().getLocalUserSettings()) return work();
  const store = webstore.WebStoreFactory.getLocalStore();
  store.set(USER_SETTINGS_KEY, { UserName: 'sample', ProfileOptions: 'QHT_COMMON_CORPORATE_CURRENCY:EUR' });
  store.set(USER_ACCESS_KEY, { privileges: applicationDefinition().connections.privileges });
  // Both keys are deleted whether the work succeeds or fails. Overlapping work would lose its user
  // as soon as the first call finished, which is why calls must run in turn.
  return work().finally(() => store.delete([USER_SETTINGS_KEY, USER_ACCESS_KEY]));
}

export async function sampleRow(objectType: string, values: Values): Promise<model.Row> {
  const row = await new services.DataManager().createRow(objectType, 'detail');
  // Passes a shallow copy, so the row does not hold the demo record object itself.
  row.setCurrentValues({ ...values });
  return row;
}

interface SampleChoice {
  readonly count?: number;
  /** Shows the items of this child collection instead of the records. */
  readonly childName?: string;
  readonly viewType?: typeof ViewTypes.LIST | typeof ViewTypes.PICKER | typeof ViewTypes.SEARCH;
}

/**
 * These three types share one activities collection and are told apart by ActivityFunctionCode.
 * Types not listed here have a collection of their own name.
 */
const activityCodes: Readonly<Record<string, string | undefined>> = {
  tasks: 'TASK',
  appointments: 'APPOINTMENT',
  callReports: 'CALLREPORT',
};

/** Returns records of the demo data in the layouts of the app. Calls must not overlap. */
export const sampleCards = (objectType: string, choice: SampleChoice = {}): Promise<readonly TemplateItem[]> =>
  asSampleUser(() => makeCards(objectType, choice));

async function makeCards(objectType: string, choice: SampleChoice): Promise<readonly TemplateItem[]> {
  const { count = 3, childName, viewType = ViewTypes.LIST } = choice;
  const data = createDemoData({ accounts: count });
  const code = activityCodes[objectType];
  const allRecords = code
    ? data.activities?.filter((record) => record.ActivityFunctionCode === code)
    : data[objectType];
  const records: readonly Values[] = allRecords ?? [];
  const layout = await (childName ? getChildLayout(objectType, childName, viewType) : getLayout(objectType, viewType));
  // Only the first template of the layout is used. A layout that is not an array, or is empty,
  // leads to the error below.
  const [template] = Array.isArray(layout) ? layout : [];
  if (!template) throw new Error(`The definition has no card for ${childName ?? objectType}`);

  const toRow = (values: Values) => sampleRow(objectType, values);
  // Child items are filled in the context of a parent row, made from the first record, or from an
  // empty one if there are none.
  const parent = childName ? { row: await toRow(records[0] ?? {}), childName } : undefined;
  // Children are gathered from all records into one flat list, and isValues drops the gaps left by
  // records without that collection. They are cut to count only when the template is filled,
  // whereas records are cut before rows are created for them.
  const shownRecords = childName
    ? records
        .flatMap((record) => record[childName])
        .filter(isValues)
        .map((currentValues) => ({ currentValues }))
    : await Promise.all(records.slice(0, count).map(toRow));
  // Lists for child fields are keyed by their path: field Name of child Address becomes
  // 'Address.Name', while a record's own field stays 'Name'.
  const pathOf = ({ name }: LayoutField) => (childName ? `${childName}.${name}` : name);
  const lists = Object.fromEntries(fieldsOf(template).map((field) => [pathOf(field), { data: data.lookups }]));
  const items = observableArray<TemplateItem>();
  const actions = template.contextualActions;
  populateRowDataIntoListTemplate(
    shownRecords.slice(0, count),
    template,
    lists,
    items,
    actions,
    [],
    objectType,
    parent,
  );
  // The items are read from the observable array that was filled in place above, not from a return
  // value.
  return items.peek();
}
