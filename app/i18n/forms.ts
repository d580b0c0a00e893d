/** What forms for records say. */
export const forms = {
  labels: {
    required: 'Required',
    CONTACT_ADDRESS: 'Address',
    edit: 'Edit',
    new: 'New',
    save: 'Save',
    saving: 'Saving…',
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
  },
  errorMessages: {
    CHILDCOMMIT_FAILED: 'This was not saved. Try again.',
    FIELD_REQUIRED: 'Fill this in',
    SAVE_FAILED: 'The change was not saved. Try again.',
    VALID_EMAIL: 'Enter an e-mail address, such as ann@example.com',
    VALID_NUMBER: 'Enter a number',
    VALID_URL: 'Enter a web address, such as example.com',
    VALIDATION_FAILED: 'Some fields have to be corrected first',
  },
  form: {
    DONE: 'Done',
    FAULT: '1 field to correct',
    FAULTS: '{0} fields to correct',
    FIND: 'Find',
    FIND_MORE: 'Write more to see other matches',
    LOADING: 'Loading',
    MISSING_MESSAGE: 'It may have been deleted, or you may not have the right to change it.',
    MISSING_TITLE: 'This record can’t be changed',
    REMOVE: 'Remove {0}',
    TRY_AGAIN: 'Try again',
  },
};
