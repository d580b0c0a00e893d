import type { model } from 'vkcore';
import type { Values } from '../../templates/record.ts';

/** Joins a contact's names in the same way as the server when it saves them. */
export const joinNames = ({ PersonFirstName, PersonLastName }: Values): string =>
  [PersonFirstName, PersonLastName].filter(Boolean).join(' ');

/** Offline, cards and the fields that refer to a contact display the name that is set here. */
export function nameContact(contact: model.Row): void {
  const changes = contact.getChanges();
  if ('PersonFirstName' in changes || 'PersonLastName' in changes)
    contact.put('ContactName', joinNames(contact.currentValues));
}
