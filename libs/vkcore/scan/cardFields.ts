/** Names of the fields that can be read from a business card. */
export const CardFieldNames = {
  CONTACT_NAME: 'Name',
  CONTACT_FIRST_NAME: 'FirstName',
  CONTACT_LAST_NAME: 'LastName',
  CONTACT_MIDDLE_NAME: 'MiddleName',
  CONTACT_JOB_TITLE: 'JobTitle',
  CONTACT_PHONE_NUMBER: 'PhoneNumber',
  CONTACT_MOBILE_NUMBER: 'MobileNumber',
  CONTACT_FAX_NUMBER: 'FaxNumber',
  CONTACT_EMAIL_ADDRESS: 'EmailAddress',
  CONTACT_ZIPCODE: 'PostalCode',
  CONTACT_STATE: 'State',
  CONTACT_ADDRESSLINE1: 'AddressLine1',
  CONTACT_ADDRESSLINE2: 'AddressLine2',
  CONTACT_CITY: 'City',
  CONTACT_ORGANIZATION: 'Organization',
  CONTACT_ACCOUNT_NAME: 'AccountName',
  CONTACT_ACCOUNT_PARTYID: 'AccountPartyId',
  CONTACT_ACCOUNT_PARTYNUMBER: 'AccountPartyNumber',
  /** URL of the card's photo. */
  CONTACT_ATTACHEMNT_URL: 'Url',
} as const;

export type CardFieldName = (typeof CardFieldNames)[keyof typeof CardFieldNames];

/** Values that were read from a card, by field. */
export type CardFields = Map<CardFieldName, string>;
