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

const isSame = (one: unknown, other: unknown) => String(one).toLowerCase() === String(other).toLowerCase();

/** Adds a recipient. Replaces an earlier one with the same address, unless that is a main contact. */
export function addRecipient(known: readonly Recipient[], added: Recipient): readonly Recipient[] {
  const before = known.find(({ EmailAddress }) => isSame(EmailAddress, added.EmailAddress));
  if (before?.Primary) return known;
  return [...known.filter((recipient) => recipient !== before), added];
}

const kinds = {
  To: Constants.EMAIL_TO,
  CC: Constants.EMAIL_CC,
  BCC: Constants.EMAIL_BCC,
} as const;

const children = 'recipients';

/** Returns the addresses for the three fields of the form. Fields without addresses are missing. */
export const readRecipients = (message: Values): Values =>
  Object.fromEntries(
    Object.entries(kinds).flatMap(([field, kind]) => {
      const items = itemsOf(message, children).filter(({ RecipientTypeCd }) => RecipientTypeCd === kind);
      return items.length > 0 ? [[field, items.map(({ FreeFormAddress }) => FreeFormAddress)]] : [];
    }),
  );

/**
 * Replaces the message's recipients with those in the form. Remaining recipients keep the items that the server knows.
 */
export function writeRecipients(message: model.Row, form: Values, known: readonly Recipient[]): void {
  const wanted = Object.entries(kinds).flatMap(([field, kind]) => {
    const addresses = form[field];
    return Array.isArray(addresses) ? addresses.map((address) => ({ kind, address: String(address) })) : [];
  });
  const isMatch = ({ RecipientTypeCd, FreeFormAddress }: Values, { kind, address }: (typeof wanted)[number]) =>
    RecipientTypeCd === kind && isSame(FreeFormAddress, address);
  const current = itemsOf(message.currentValues, children);
  for (const [index, item] of [...current.entries()].reverse()) {
    // Keeps recipients of types that the form doesn't show.
    const isShown = Object.values(kinds).some((kind) => kind === item.RecipientTypeCd);
    if (isShown && !wanted.some((each) => isMatch(item, each))) message.removeChildRow(children, index);
  }
  for (const each of wanted) {
    if (itemsOf(message.currentValues, children).some((item) => isMatch(item, each))) continue;
    const item = message.getChildRow(children, message.addNewChildRow(children));
    const person = known.find(({ EmailAddress }) => isSame(EmailAddress, each.address));
    const { PartyId, PartyNumber, PartyName, RecipientPartyTypeCd } = person ?? {};
    const facts = Object.entries({ PartyId, PartyNumber, PartyName, RecipientPartyTypeCd });
    Object.assign(item ?? {}, {
      RecipientTypeCd: each.kind,
      FreeFormAddress: each.address,
      ...Object.fromEntries(facts.filter(([, value]) => !isEmpty(value))),
    });
  }
}
