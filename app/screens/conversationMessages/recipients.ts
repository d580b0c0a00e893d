import type { model } from 'vkcore';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';

/** A person who is likely to have sent an email to the user, or received one from them. */
export interface Recipient {
  readonly EmailAddress: string;
  readonly PartyNumber?: unknown;
  readonly PartyId?: unknown;
  readonly PartyName?: unknown;
  readonly RecipientPartyTypeCd?: 'CRV_WQP_RESOURCE' | 'CRV_WQP_BUSINESS_CONTACT';
  /** True for the main contact of the record that they come from. */
  readonly Primary: boolean;
}

const isSameAddress = (one: unknown, other: unknown) => String(one).toLowerCase() === String(other).toLowerCase();

/** Adds a recipient. Replaces an earlier one with the same address, unless that is a main contact. */
export function addRecipient(recipients: readonly Recipient[], added: Recipient): readonly Recipient[] {
  const existing = recipients.find(({ EmailAddress }) => isSameAddress(EmailAddress, added.EmailAddress));
  if (existing?.Primary) return recipients;
  return [...recipients.filter((recipient) => recipient !== existing), added];
}

const mainAddressFields: Readonly<Record<string, string>> = {
  accounts: 'PrimaryContactEmail',
  leads: 'PrimaryContactEmailAddress',
};

/** Returns the email address of a record's main contact. */
export const findMainAddress = (resource: string | undefined, record: Values): unknown =>
  record[mainAddressFields[resource ?? ''] ?? ''];

const recipientTypes = {
  To: Constants.EMAIL_TO,
  CC: Constants.EMAIL_CC,
  BCC: Constants.EMAIL_BCC,
} as const;

const childName = 'recipients';

/** Returns the addresses for the three fields of the form. Fields without addresses are missing. */
export const readRecipients = (message: Values): Values =>
  Object.fromEntries(
    Object.entries(recipientTypes).flatMap(([field, type]) => {
      const items = itemsOf(message, childName).filter(({ RecipientTypeCd }) => RecipientTypeCd === type);
      return items.length > 0 ? [[field, items.map(({ FreeFormAddress }) => FreeFormAddress)]] : [];
    }),
  );

/**
 * Replaces the message's recipients with those in the form. Remaining recipients keep the items that the server knows.
 */
export function writeRecipients(message: model.Row, form: Values, likelyRecipients: readonly Recipient[]): void {
  const entered = Object.entries(recipientTypes).flatMap(([field, type]) => {
    const addresses = form[field];
    return Array.isArray(addresses) ? addresses.map((address) => ({ type, address: String(address) })) : [];
  });
  const isMatch = ({ RecipientTypeCd, FreeFormAddress }: Values, { type, address }: (typeof entered)[number]) =>
    RecipientTypeCd === type && isSameAddress(FreeFormAddress, address);
  const current = itemsOf(message.currentValues, childName);
  for (const [index, item] of [...current.entries()].reverse()) {
    // Keeps recipients of types that the form doesn't show.
    const isShown = Object.values(recipientTypes).some((type) => type === item.RecipientTypeCd);
    if (isShown && !entered.some((each) => isMatch(item, each))) message.removeChildRow(childName, index);
  }
  for (const each of entered) {
    if (itemsOf(message.currentValues, childName).some((item) => isMatch(item, each))) continue;
    const item = message.getChildRow(childName, message.addNewChildRow(childName));
    const person = likelyRecipients.find(({ EmailAddress }) => isSameAddress(EmailAddress, each.address));
    const { PartyId, PartyNumber, PartyName, RecipientPartyTypeCd } = person ?? {};
    const personValues = Object.entries({ PartyId, PartyNumber, PartyName, RecipientPartyTypeCd });
    Object.assign(item ?? {}, {
      RecipientTypeCd: each.type,
      FreeFormAddress: each.address,
      ...Object.fromEntries(personValues.filter(([, value]) => !isEmpty(value))),
    });
  }
}
