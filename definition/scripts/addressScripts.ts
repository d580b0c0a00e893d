import { accounts } from '../objects/accounts.ts';
import { contacts } from '../objects/contacts.ts';
import type { StandardScript } from './standardScript.ts';

/**
 * Finds `main`, the primary address of the contact's account, and `copyAt`, the position of its copy among the
 * contact's own addresses. The form has already fetched the account.
 */
const findAddress = `
  const parts = ['Address1', 'Address2', 'City', 'State', 'PostalCode', 'Country'];
  const addressesOf = (record) => record?.getColumn('Address')?.items ?? [];
  const findAccount = (key) => {
    const accounts = query('accounts');
    accounts.addDynamicParam({ field: 'PartyId', operator: 'equals', value: key });
    return accounts.execute(0, 1)[0];
  };
  const key = row.getColumn('AccountPartyId');
  const main = key && addressesOf(findAccount(key)).find((address) => address.PrimaryFlag);
  const own = addressesOf(row);
  const copyAt = main ? own.findIndex((address) => parts.every((part) => (address[part] ?? '') === (main[part] ?? ''))) : -1;`;

const copyMainAddress = (
  type: typeof accounts | typeof contacts,
  copies: Readonly<Record<string, string>>,
): StandardScript => ({
  scriptId: `${type.name}-mainAddress`,
  type,
  on: ['beforeSave'],
  content: `
    const lists = [row.getOriginalValues()?.Address, row.getColumn('Address')];
    // Offline, the device may not have all addresses. Then one without the mark isn't the main one.
    const isPart = lists.some((list) => list?.hasMore);
    const findMain = (list) => list?.items.find(({ PrimaryFlag }) => PrimaryFlag) ?? (isPart ? undefined : list?.items[0]);
    const [previous, main] = lists.map(findMain);
    const copies = ${JSON.stringify(Object.entries(copies))};
    const isChanged = copies.some(([, part]) => (previous?.[part] ?? null) !== (main?.[part] ?? null));
    if (isChanged && (main || !isPart))
      for (const [name, part] of copies)
        if ((row.getColumn(name) ?? null) !== (main?.[part] ?? null)) row.setColumn(name, main?.[part] ?? null);`,
});

export const addressScripts: readonly StandardScript[] = [
  // The server copies the main address to its record. Offline, lists and pages need the new town immediately.
  copyMainAddress(accounts, { AddressLine1: 'Address1', City: 'City', County: 'State', Country: 'Country' }),
  copyMainAddress(contacts, { City: 'City' }),
  {
    scriptId: 'copyAccountAddress',
    type: contacts,
    on: ['copyAccountAddress'],
    // Forms also raise this event when they tick the check box for an existing copy.
    content: `${findAddress}
      if (main && copyAt < 0) {
        const copy = row.addNewChildRow('Address');
        for (const part of ['AddressType', ...parts, 'FormattedAddress', 'FormattedMultilineAddress']) if (main[part]) copy.setColumn(part, main[part]);
        copy.setColumn('PrimaryFlag', true);
      }`,
  },
  {
    scriptId: 'removeCopiedAccountAddress',
    type: contacts,
    on: ['removeCopiedAccountAddress'],
    content: `${findAddress}
      if (copyAt >= 0) row.removeChildRow('Address', copyAt);`,
  },
];
