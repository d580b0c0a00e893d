import type { model } from 'vkcore';
import type { Values } from '../../templates/record.ts';

/** Joins a contact's names in the same way as the server when it saves them. */
export const joinNames = ({ PersonFirstName, PersonLastName }: Values): string =>
  [PersonFirstName, PersonLastName].filter(Boolean).join(' ');

/**
 * Updates the contact's full name after a change to one of its parts. Cards and the fields that refer to the contact
 * display it while the device is offline.
 */
export function updateFullName(contact: model.Row): void {
  const changes = contact.getChanges();
  if ('PersonFirstName' in changes || 'PersonLastName' in changes)
    contact.put('ContactName', joinNames(contact.currentValues));
}
