import type { ObjectType } from './authoring/objectType.ts';
import { accounts } from './objects/accounts.ts';
import { addressStyleFormats } from './objects/addressStyleFormats.ts';
import { appointments, callsToLog } from './objects/appointments.ts';
import { assets } from './objects/assets.ts';
import { callReports } from './objects/callReports.ts';
import { contacts } from './objects/contacts.ts';
import { conversationMessages } from './objects/conversations.ts';
import { interactions, wrapUps } from './objects/interactions.ts';
import { leads } from './objects/leads.ts';
import { opportunities } from './objects/opportunities.ts';
import { products } from './objects/products.ts';
import { catalogProductGroups, catalogProductItems } from './objects/productTree.ts';
import { reportConfigs } from './objects/reportConfigs.ts';
import { resources } from './objects/resources.ts';
import { tasks } from './objects/tasks.ts';
import { callsToLogSearch } from './savedSearches.ts';

const primed = ({ id, name }: ObjectType) => ({
  name,
  canonicalShapeName: `${id}Detail`,
  alternateShapeName: `${id}Master`,
});

/**
 * Loads related records for every record of the parent type. This takes many requests, so use it only for data that a
 * visit requires.
 */
const ofEach = (parent: ObjectType, type: ObjectType) => ({
  ...primed(type),
  parentId: parent.resource.key,
  query: parent.name,
});

/** Loads the record to which a field of the parent refers. */
const referencedBy = (parentId: string, type: ObjectType) => ({ ...primed(type), parentId, query: 'relatedSearch' });

const ofEachAccount = [ofEach(accounts, contacts), ofEach(accounts, opportunities)];

/**
 * Data that phones load in advance for offline use. Their first requests read all lists in this order, so the records
 * that users need most come first. The rest may take long.
 */
export const traversal = () => ({
  entities: [
    primed(tasks),
    {
      ...primed(appointments),
      relatedEntities: [
        // Loads the record of the series too, so that users can change the whole series offline.
        referencedBy('RecurSeriesId', appointments),
        // The default list of accounts doesn't contain all accounts that the user may visit.
        { ...referencedBy('AccountId', accounts), relatedEntities: ofEachAccount },
        referencedBy('PrimaryContactId', contacts),
      ],
    },
    {
      ...primed(accounts),
      prepareForPicker: true,
      relatedEntities: ofEachAccount,
    },
    { ...primed(contacts), prepareForPicker: true },
    primed(opportunities),
    primed(leads),
    { ...primed(callsToLog), savedSearchId: callsToLogSearch },
    primed(callReports),
    primed(assets),
    // Forms for calls and emails need these records. Users log calls and emails right away, even offline.
    primed(interactions),
    primed(wrapUps),
    primed(conversationMessages),
    // The tree from which users pick the products of a deal.
    primed(catalogProductGroups),
    primed(catalogProductItems),
    // Colleagues whom users invite to appointments.
    primed(resources),
    primed(products),
    // Address forms have the labels and order of their country.
    primed(addressStyleFormats),
    // Reports are only listed with the names of their chart types.
    primed(reportConfigs),
  ],
});
