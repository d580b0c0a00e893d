import type { ObjectType } from '../authoring/objectType.ts';
import { accounts } from './accounts.ts';
import { activities } from './activities.ts';
import { addressStyleFormats } from './addressStyleFormats.ts';
import { appointments, callsToLog } from './appointments.ts';
import { assets } from './assets.ts';
import { callReports } from './callReports.ts';
import { contacts } from './contacts.ts';
import { conversationMessages, conversations } from './conversations.ts';
import { interactions, wrapUps } from './interactions.ts';
import { leads } from './leads.ts';
import { opportunities } from './opportunities.ts';
import { productGroups, products } from './products.ts';
import { catalogProductGroups, catalogProductItems } from './productTree.ts';
import { reportConfigs } from './reportConfigs.ts';
import { resources } from './resources.ts';
import { salesOrders } from './salesOrders.ts';
import { salesSuggestions } from './salesSuggestions.ts';
import { tasks } from './tasks.ts';

/** Object types, in the order of the menu. */
export const objectTypes: readonly ObjectType[] = [
  appointments,
  tasks,
  accounts,
  contacts,
  opportunities,
  leads,
  callsToLog,
  callReports,
  assets,
  activities,
  salesSuggestions,
  products,
  productGroups,
  resources,
  reportConfigs,
  catalogProductGroups,
  catalogProductItems,
  salesOrders,
  interactions,
  wrapUps,
  conversationMessages,
  conversations,
  addressStyleFormats,
];
