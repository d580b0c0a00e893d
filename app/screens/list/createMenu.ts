import { services } from 'vkcore';
import { say } from '../../i18n/list.ts';
import { toMidSentence } from '../../i18n/toMidSentence.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import type { IconName } from '../../icons/names.ts';
import type { HeaderAction } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { askForCard } from '../../recordActions/scanCard.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { EntityDetails } from '../../userAccess/entityDetails.ts';
import { isCardScanEnabled, isContactFromAddressBookAllowed } from '../../userAccess/featureSwitches.ts';
import { NAVIGATION_ACTION_CREATE as action } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';

/** Actions of a list's layout, divided between its header and its cards. */
export interface CreateMenu {
  /** Without an icon, the header has no button. Without actions, the button immediately creates a record. */
  readonly header: { readonly icon: IconName | ''; readonly actions: readonly HeaderAction[] };
  readonly cardActions: readonly ContextualAction[];
}

const fromAddressBook = 'createFromAddressBook';
const fromBusinessCard = 'createFromBusinessCard';

const createAction = (value: string, icon: IconName, key: KeyOf<typeof say>, ...values: readonly string[]) => ({
  name: value,
  value,
  icon,
  label: say(key, ...values),
});

/** Menu entries for types of people, who can also be created from the address book or a business card. */
const newPerson: Readonly<Record<string, () => HeaderAction>> = {
  contacts: () => createAction(Constants.ACTION_CREATE_NEW_CONTACT, 'person_add', 'contact.NEW_CONTACT'),
  leads: () => createAction(Constants.ACTION_CREATE_NEW_SALESLEAD, 'person_add', 'leads.NEW_LEAD'),
};

/**
 * Returns the actions that create people from the address book or from business cards. If the application definition
 * declares such actions, the layout decides which of them the list offers.
 */
async function findImports(objectName: string, layout: readonly ContextualAction[]): Promise<readonly HeaderAction[]> {
  const definitions = (await services.ActionDefinitionProvider.getInstance().getAllActions()) ?? [];
  const isDeclared = definitions.some(({ id }) => id === fromAddressBook || id === fromBusinessCard);
  const findActions = (name: string, defaultAction: HeaderAction) =>
    isDeclared ? layout.filter((action) => action.name === name) : [defaultAction];
  const addressBook = createAction(Constants.ACTION_ADD_FROM_ADDRESS_BOOK, 'person_lines', 'contact.ADDRESS_BOOK');
  const card = createAction(Constants.ACTION_ADD_FROM_BUSINESS_CARD, 'business_card', 'contact.BUSINESS_CARD');
  return [
    ...(isContactFromAddressBookAllowed() ? findActions(fromAddressBook, addressBook) : []),
    ...((await isCardScanEnabled(objectName)) ? findActions(fromBusinessCard, card) : []),
  ];
}

export async function buildCreateMenu(
  objectName: string,
  { createAccess, labelSingular }: EntityDetails,
  layout: readonly ContextualAction[],
): Promise<CreateMenu> {
  const mayCreate = createAccess === true && layout.some(({ name }) => name === 'create');
  const person = newPerson[objectName]?.();
  const headerActionNames = person ? ['create', fromAddressBook, fromBusinessCard] : ['create'];
  const cardActions = layout.filter(({ name }) => !headerActionNames.includes(name));
  if (objectName === 'assets') {
    const label = toMidSentence(labelSingular);
    const add = createAction(Constants.ACTION_CREATE_NEW_ASSET, 'plus', 'labels.ADD_OBJECT_LABEL', label);
    const search = createAction(Constants.ACTION_SEARCH_LIST, 'search_list', 'labels.SEARCH_IN_LIST');
    return { cardActions, header: { icon: 'overflow_horizontal', actions: mayCreate ? [add, search] : [search] } };
  }
  if (!mayCreate) return { cardActions, header: { icon: '', actions: [] } };
  const imports = person ? await findImports(objectName, layout) : [];
  return { cardActions, header: { icon: 'plus', actions: person && imports.length > 0 ? [person, ...imports] : [] } };
}

/** Opens the form for a new record, in the way that the user chose in the header's menu. */
export function create(objectName: string, chosen: HeaderAction | null): void {
  if (chosen?.value === Constants.ACTION_ADD_FROM_ADDRESS_BOOK) {
    const contextParams = { importContact: true };
    handleNavigation(action, objectName, undefined, Constants.ADD_FROM_ADDRESS_BOOK, { contextParams });
  } else if (chosen?.value === Constants.ACTION_ADD_FROM_BUSINESS_CARD) {
    logGesture(Constants.ADD_FROM_BUSINESS_CARD, objectName);
    askForCard(objectName);
  } else {
    handleNavigation(action, objectName, undefined, Constants.LIST_CREATE_ACTION);
  }
}
