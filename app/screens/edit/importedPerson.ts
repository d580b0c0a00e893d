import type { AddressBookPerson } from 'platform';
import { log, type model, Runtime, services } from 'vkcore';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { Constants } from '../../vocabulary/index.ts';

async function askAddressBook(): Promise<AddressBookPerson | undefined> {
  try {
    return await Runtime.current.platform.addressBook?.pick();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to read the address book: ', error);
    // The user can still enter the person's data.
    return {};
  }
}

/** Returns a person from the phone's address book. If the user picks nobody, leaves the screen. */
export async function pickPerson(visit: ScreenVisit): Promise<AddressBookPerson | undefined> {
  const person = await askAddressBook();
  if (person || visit.isOver) return person;
  handleNavigation(Constants.NAVIGATION_ACTION_BACK);
  // Stays pending until the screen is closed. Otherwise, the screen would report a missing record.
  return new Promise((resolve) => visit.onEnd(() => resolve(undefined)));
}

/** Fills in the person's data. Fields that the address book doesn't know keep the new record's values. */
export async function fillInPerson(row: model.Row, objectName: string, person: AddressBookPerson): Promise<void> {
  const provider = await services.ContactSyncProvider.getInstance();
  const account = await provider.findAccount(person);
  const { currentValues } = row;
  row.setCurrentValues(
    objectName === 'leads'
      ? provider.transformToSalesLeadObject(person, currentValues, account)
      : provider.transformToObjectPayload(person, currentValues, account),
  );
}
