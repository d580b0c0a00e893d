import type { model } from 'vkcore';
import type { Values } from '../../templates/record.ts';

/** As the server joins a contact's names when it saves them. */
export const joinNames = ({ PersonFirstName, PersonLastName }: Values): string =>
  [PersonFirstName, PersonLastName].filter(Boolean).join(' ');

/** Without network, cards and the fields that refer to a contact show the name that the device gives it. */
export function nameContact(contact: model.Row): void {
  const changes = contact.getChanges();
  if ('PersonFirstName' in changes || 'PersonLastName' in changes)
    contact.put('ContactName', joinNames(contact.currentValues));
}
