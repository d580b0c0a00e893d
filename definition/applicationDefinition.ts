/*
 * Assembles one object that describes the app to its clients. Object types supply types, aliases,
 * features and creation actions, while `records` supplies both the resources and their privileges,
 * so the two stay in step. `records` is computed once when the module loads; a call then builds
 * the outer object anew but reuses imported constants such as `homeCards`.
 */
import { actionDefinitions } from './actions.ts';
import { featureJson } from './authoring/feature.ts';
import { creationsOf } from './authoring/getCopiedAttributes.ts';
import { resourceJson } from './authoring/resourceJson.ts';
import { aliasesOf, typeJson } from './authoring/typeJson.ts';
import { homeCards } from './homeCards.ts';
import { lookupRecords } from './lookups.ts';
import { objectTypes } from './objects/index.ts';
import { traversal } from './priming.ts';
import { reportConfigs } from './reports.ts';

/**
 * Object types can share a resource. The Set compares by identity, so a shared resource object
 * counts once and its privileges aren't repeated. `lookupRecords` is appended separately, and thus
 * gets a resource and privileges without coming from an object type.
 */
const records = [...new Set(objectTypes.map(({ resource }) => resource)), lookupRecords];

/**
 * Combined with resource names: one named `tasks` yields `tasks.get`, `tasks.create`,
 * `tasks.update` and `tasks.delete`.
 */
const operations = ['get', 'create', 'update', 'delete'];

/**
 * Attributes that refer to the account of a record, by type. Scripts use them to copy the account to a new record of
 * another type.
 */
const accountFields = {
  accounts: { id: 'PartyId', name: 'OrganizationName' },
  contacts: { id: 'AccountPartyId', name: 'AccountName' },
  opportunities: { id: 'TargetPartyId', name: 'TargetPartyName' },
  leads: { id: 'CustomerId', name: 'CustomerPartyName' },
  tasks: { id: 'AccountId', name: 'AccountName' },
  appointments: { id: 'AccountId', name: 'AccountName' },
  callReports: { id: 'AccountId', name: 'AccountName' },
  assets: { id: 'CustomerId', name: 'CustomerName' },
};

/** Returns the application definition. The app's package contains it, and servers deliver it. */
export const applicationDefinition = () => ({
  applicationId: 'com.vureruridiz.internal.vkm.dealhaven',
  applicationName: 'Corvane Sales',
  applicationVersion: '2027.1.23',
  versionCompatibilityExpression: '(23.04|23.07|23.10)[.][0-9]{2}$',
  typeLib: {
    resources: Object.fromEntries(records.map((resource) => [resource.name, resourceJson(resource)])),
    types: objectTypes.map((type) => ({ type: typeJson(type) })),
    aliases: aliasesOf(objectTypes),
  },
  settings: { offlineSettings: { readEnabled: true }, favoritesEnabled: true, traversal: traversal() },
  connections: {
    privileges: records.flatMap(({ name }) => operations.map((operation) => `${name}.${operation}`)),
  },
  features: objectTypes.map((type) => featureJson(type, objectTypes)),
  actions: [...actionDefinitions, ...creationsOf(objectTypes)],
  homePageCards: { layouts: [{ id: 'sales', active: true, cards: homeCards }] },
  biReports: { layouts: [{ id: 'sales', active: true, reportConfigs }] },
  sharePage: {
    meeting: { layouts: [{ id: 'meeting', active: true }] },
    email: { layouts: [{ id: 'email', active: true }] },
  },
  entityFieldMapping: accountFields,
});

/**
 * Inferred from the function, so changes to the definition reach users of this type.
 */
export type ApplicationDefinition = ReturnType<typeof applicationDefinition>;
