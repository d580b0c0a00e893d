import type { ObjectType } from './authoring/objectType.ts';
import { accounts } from './objects/accounts.ts';
import { appointments } from './objects/appointments.ts';
import { assets } from './objects/assets.ts';
import { callReports } from './objects/callReports.ts';
import { contacts } from './objects/contacts.ts';
import { conversationMessages } from './objects/conversations.ts';
import { interactions, wrapUps } from './objects/interactions.ts';
import { leads } from './objects/leads.ts';
import { opportunities } from './objects/opportunities.ts';
import { products } from './objects/products.ts';
import { tasks } from './objects/tasks.ts';

const primed = ({ id, name }: ObjectType) => ({
  name,
  canonicalShapeName: `${id}Detail`,
  alternateShapeName: `${id}Master`,
});

/** Costs requests for all records of the parent, so only for what a visit cannot do without. */
const ofEach = (parent: ObjectType, type: ObjectType) => ({
  ...primed(type),
  parentId: parent.resource.key,
  query: parent.name,
});

/** The record that a field of the parent names. */
const namedBy = (parentId: string, type: ObjectType) => ({ ...primed(type), parentId, query: 'relatedSearch' });

const ofEachAccount = [ofEach(accounts, contacts), ofEach(accounts, opportunities)];

/** What a phone reads ahead for the next dead spot: the day's work first. */
export const traversal = () => ({
  entities: [
    {
      ...primed(appointments),
      // The usual list of accounts ends long before all that the user may visit.
      relatedEntities: [
        { ...namedBy('AccountId', accounts), relatedEntities: ofEachAccount },
        namedBy('PrimaryContactId', contacts),
      ],
    },
    primed(tasks),
    // What the forms for calls and e-mails are filled in with. These are logged right away, wherever the user is.
    primed(interactions),
    primed(wrapUps),
    primed(conversationMessages),
    {
      ...primed(accounts),
      prepareForPicker: true,
      relatedEntities: ofEachAccount,
    },
    { ...primed(contacts), prepareForPicker: true },
    primed(opportunities),
    primed(leads),
    primed(callReports),
    primed(assets),
    primed(products),
  ],
});
