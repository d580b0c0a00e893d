import type { model } from 'vkcore';
import type { Values } from '../../templates/record.ts';

/** Joins a contact's names in the same way as the server when it saves them. */
export const joinNames = ({ PersonFirstName, PersonLastName }: Values): string =>
  [PersonFirstName, PersonLastName].filter(Boolean).join(' ');

/** Updates the full name when the first or last name has changed, so that cards and fields show it offline, too. */
export function updateFullName(contact: model.Row): void {
  const changes = contact.getChanges();
  if ('PersonFirstName' in changes || 'PersonLastName' in changes)
    contact.put('ContactName', joinNames(contact.currentValues));
}
