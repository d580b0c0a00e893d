import type { AddressBookPerson } from 'platform';
import { log, type model, Runtime, services } from 'vkcore';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { Constants } from '../../vocabulary/index.ts';

async function askAddressBook(): Promise<AddressBookPerson | undefined> {
  try {
    return await Runtime.current.platform.addressBook?.pick();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('The address book can not be read: ', error);
    // The user can still write down who it is.
    return {};
  }
}

/** Somebody from the phone's address book. The screen is left when the user picks nobody. */
export async function pickPerson(visit: ScreenVisit): Promise<AddressBookPerson | undefined> {
  const person = await askAddressBook();
  if (person || visit.isOver) return person;
  handleNavigation(Constants.NAVIGATION_ACTION_BACK);
  // Until then, the screen would show that it has no record.
  return new Promise((resolve) => visit.own(() => resolve(undefined)));
}

/** What the address book does not know stays as the new record has it. */
export async function fillInPerson(row: model.Row, objectName: string, person: AddressBookPerson): Promise<void> {
  const provider = await services.ContactSyncProvider.getInstance();
  const { currentValues } = row;
  row.setCurrentValues(
    objectName === 'leads'
      ? provider.transformToSalesLeadObject(person, currentValues)
      : provider.transformToObjectPayload(person, currentValues),
  );
}
