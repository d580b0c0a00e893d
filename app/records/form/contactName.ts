import type { model } from 'vkcore';
import { withoutTrunkZero } from '../../device/deviceAddress.ts';
import type { Values } from '../../templates/record.ts';

export const contactNames: readonly string[] = ['PersonFirstName', 'PersonLastName'];

/** Joins a contact's names in the same way as the server when it saves them. */
export const joinNames = ({ PersonFirstName, PersonLastName }: Values): string =>
  [PersonFirstName, PersonLastName].filter(Boolean).join(' ');

/** Updates the full name when the first or last name has changed, so that cards and fields show it offline, too. */
export function updateFullName(contact: model.Row): void {
  const changes = contact.getChanges();
  if ('PersonFirstName' in changes || 'PersonLastName' in changes)
    contact.put('ContactName', joinNames(contact.currentValues));
}

const phoneParts = ['CountryCode', 'AreaCode', 'Number', 'Extension'].map((part) => `PrimaryContactPhone${part}`);

/** Joins the phone number that the user has typed into a lead, in the same way as the server. */
export function updateLeadPhone(lead: model.Row): void {
  const changes = lead.getChanges();
  if (!phoneParts.some((name) => name in changes)) return;
  const [country, area, number, extension] = phoneParts.map((name) => lead.get(name));
  // A number such as "+49 5141 7" already contains its country.
  const prefix = country && !/^\s*(\+|00)/.test(String(number)) && `+${country}`;
  const parts = number ? [prefix, area, number, extension && `ext. ${extension}`] : [];
  lead.put('PrimaryContactFormattedPhoneNumber', withoutTrunkZero(parts.filter(Boolean).join(' ')));
}
