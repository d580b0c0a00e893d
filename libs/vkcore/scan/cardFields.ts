/** What can stand on a business card, and the keys that it is handed on under. */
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
  /** The photo of the card. */
  CONTACT_ATTACHEMNT_URL: 'Url',
} as const;

export type CardFieldName = (typeof CardFieldNames)[keyof typeof CardFieldNames];

/** What was read from a card. */
export type CardFields = Map<CardFieldName, string>;
