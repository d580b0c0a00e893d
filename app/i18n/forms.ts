import { topic } from './translate.ts';

export const say = topic({
  labels: {
    required: 'Required',
    BILL_TO: 'Bill to',
    CONTACT_ADDRESS: 'Address',
    OTHER: 'Other',
    SELL_TO: 'Sell to',
    SHIP_TO: 'Ship to',
    new: 'New',
  },
  accessibility: {
    CLEAR_FIELD: 'Clear {0}',
    CREATE_VIEW: 'New {0}',
    EDIT_VIEW: 'Edit {0}',
    launchPicker: 'Choose from a list',
    phoneExtension: 'Extension',
    selectCountry: 'Country',
  },
  products: {
    ADD_PRODUCT: 'Add product',
    EDIT_PRODUCT: 'Change product',
    PRODUCT: 'Product',
  },
  errorMessages: {
    CHILDCOMMIT_FAILED: 'This was not saved. Try again.',
    ENDS_BEFORE_START: 'The end has to be after the start',
    FIELD_REQUIRED: 'Fill this in',
    RECORD_GONE: 'Somebody has deleted this record. The change can’t be saved any more.',
    VALID_EMAIL: 'Enter an e-mail address, such as ann@example.com',
    VALID_NUMBER: 'Enter a number, such as 12500',
    VALID_URL: 'Enter a web address, such as example.com',
    VALIDATION_FAILED: 'Some fields have to be corrected first',
  },
  form: {
    CHOICES_OFFLINE: 'The choices come as soon as you are back online.',
    DONE: 'Done',
    FAULT: '1 field to correct',
    FAULTS: '{0} fields to correct',
    FIND: 'Find',
    LOADING: 'Loading',
    MISSING_MESSAGE: 'It may have been deleted, or you may not have the right to change it.',
    MISSING_TITLE: 'This record can’t be changed',
    OFFLINE_MESSAGE: 'You can change it as soon as you are back online.',
    OFFLINE_TITLE: 'This record is not on your phone yet',
  },
});
