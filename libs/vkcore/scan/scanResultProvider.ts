import type { Attribute } from '../model/attribute.ts';
import type { Row } from '../model/row.ts';
import { Runtime } from '../runtime/runtime.ts';
import { toExactNumber } from '../util/exactNumbers.ts';
import type { RecordValues } from '../util/values.ts';
import { BusinessCardAttachmentBuilder } from './cardAttachment.ts';
import type { CardFields } from './cardFields.ts';
import { findUserCountry, splitNumber } from './phoneNumbers.ts';

export interface ScanResult {
  /** Labels of the form's fields that were filled from the card. */
  readonly recognizedFields: readonly string[];
  /** Values of the new record. */
  readonly payload: RecordValues;
}

type CardValues = Readonly<Record<string, string | undefined>>;

/** States of the US, the only country whose addresses are recognized completely. */
const americanStates = new Set(
  (
    'AL AK AZ AR CA CO CT DC DE FL GA HI IA ID IL IN KS KY LA MA MD ME MI MN MO MS MT NC ND NE NH NJ NM NV NY OH OK OR ' +
    'PA PR RI SC SD TN TX UT VA VT WA WI WV WY'
  ).split(' '),
);

const addressOf = (fields: CardFields): CardValues => ({
  Country: americanStates.has(fields.get('State') ?? '') ? 'US' : undefined,
  Address1: fields.get('AddressLine1'),
  Address2: fields.get('AddressLine2'),
  City: fields.get('City'),
  State: fields.get('State'),
  PostalCode: fields.get('PostalCode'),
});

/** Sets the values for which the record has an attribute, and returns their labels. */
function fill(
  values: RecordValues,
  attributes: ReadonlyMap<string, Attribute>,
  cardValues: CardValues,
): readonly string[] {
  return Object.entries(cardValues).flatMap(([name, text]) => {
    const attribute = attributes.get(name);
    if (!attribute || !text) return [];
    // Keys are compared with those of other records, which are mostly numbers.
    values[name] = attribute.type === 'integer' ? toExactNumber(text) : text;
    return attribute.label ?? [];
  });
}

/** Fills new records with the data from business cards. Fields that a card doesn't contain keep their values. */
export class ScanResultProvider {
  static getInstance(): ScanResultProvider {
    return Runtime.current.get(ScanResultProvider);
  }

  async transformToContactObject(fields: CardFields, row: Row): Promise<ScanResult> {
    const { attributes, children } = row.getDefinition().typeDefinition;
    const account = { AccountPartyId: fields.get('AccountPartyId') };
    const person = {
      PersonFirstName: fields.get('FirstName'),
      PersonLastName: fields.get('LastName'),
      JobTitle: fields.get('JobTitle'),
      AccountName: fields.get('AccountName'),
      WorkPhoneNumber: fields.get('PhoneNumber'),
      MobileNumber: fields.get('MobileNumber'),
      FaxNumber: fields.get('FaxNumber'),
      EmailAddress: fields.get('EmailAddress'),
    };
    fill(row.currentValues, attributes, account);
    const labels = [...fill(row.currentValues, attributes, person)];
    const address = children.get('Address');
    // A contact with only part of an address can't be saved.
    if (address && fields.has('AddressLine1') && fields.has('City')) {
      const item = row.getChildRow('Address', row.addNewChildRow('Address'));
      if (item) fill(item, address.attributes, addressOf(fields));
      labels.push(address.labelSingular);
    }
    return this.#finish(fields, row, labels);
  }

  async transformToSalesLeadObject(fields: CardFields, row: Row): Promise<ScanResult> {
    const { attributes } = row.getDefinition().typeDefinition;
    const phone = fields.get('PhoneNumber') ?? fields.get('MobileNumber');
    const { countryCode, number } = phone ? splitNumber(phone, await findUserCountry()) : {};
    const name = [fields.get('Name'), fields.get('Organization')].filter(Boolean).join(', ');
    const address = Object.entries(addressOf(fields)).map(([part, text]) => [`PrimaryContact${part}`, text]);
    const hiddenValues = { CustomerId: fields.get('AccountPartyId'), PrimaryContactPhoneCountryCode: countryCode };
    fill(row.currentValues, attributes, hiddenValues);
    const labels = fill(row.currentValues, attributes, {
      Name: name,
      PrimaryContactPersonFirstName: fields.get('FirstName'),
      PrimaryContactPersonLastName: fields.get('LastName'),
      JobTitle: fields.get('JobTitle'),
      // Leads accept people and companies that the CRM doesn't know yet.
      PrimaryContactPartyName: fields.get('Name'),
      CustomerPartyName: fields.get('AccountName') ?? fields.get('Organization'),
      PrimaryContactPhoneNumber: number,
      PrimaryContactEmailAddress: fields.get('EmailAddress'),
      ...Object.fromEntries(address),
    });
    return this.#finish(fields, row, labels);
  }

  async #finish(fields: CardFields, row: Row, labels: readonly string[]): Promise<ScanResult> {
    await BusinessCardAttachmentBuilder.getInstance().addAttachmentChildRow(row, fields);
    return { recognizedFields: [...new Set(labels)], payload: row.currentValues };
  }
}
