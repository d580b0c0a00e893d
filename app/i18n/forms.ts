/*
 * Texts for forms that create or edit a record: titles, labels, faults in the input, and messages
 * for a form that can't load or save. They build on the common, duplicates and saving texts, and
 * the texts for drafts and lead reasons build on them in turn. `getFormTitle` combines the verbs
 * and sentences defined here into a title.
 */
import { say as commonTexts } from './common.ts';
import { say as duplicatesTexts } from './duplicates.ts';
import { say as savingTexts } from './saving.ts';
import { extendTopics } from './translate.ts';

/**
 * `getFormTitle` depends on `labels.new`, `CREATE_VIEW` and `EDIT_VIEW`: it compares the texts in
 * use with these to find out what a company has changed, so renaming one means changing it there
 * too. "Edit {0}" with "account" gives "Edit account". `FAULT` has no placeholder because its
 * number is fixed at 1.
 */
export const say = extendTopics([commonTexts, duplicatesTexts, savingTexts], {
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
    ADD_PRODUCT: 'Choose a product',
    EDIT_PRODUCT: 'Change product',
    PRODUCT: 'Product',
  },
  errorMessages: {
    AT_LEAST_ONE: 'Enter 1 or more',
    COUNTRY_UNKNOWN: 'Choose a country from the list',
    DAY_UNCLEAR: 'The day isn’t clear. Enter the date.',
    ENDS_BEFORE_START: 'The end must be after the start',
    FIELD_REQUIRED: 'This field is required',
    IN_FUTURE: 'The time can’t be in the future',
    NOT_IN_LIST: '“{0}” isn’t in the list',
    SERIES_ENDS_TOO_EARLY: 'The last day can’t be before the first appointment',
    VALID_EMAIL: 'Enter an email address, such as ann@example.com',
    VALID_NUMBER: 'Enter a number, such as 12500',
    VALID_URL: 'Enter a web address, such as example.com',
    VALIDATION_FAILED: 'Some fields need to be corrected',
    WHOLE_NUMBER: 'Enter a whole number, such as 12',
  },
  form: {
    CHOICES_LOADING: 'The choices are still loading.',
    CHOICES_OFFLINE: 'The choices will load when you’re back online.',
    FAULT: '1 field to correct',
    FAULTS: '{0} fields to correct',
    LOADING: 'Loading',
    MISSING_MESSAGE: 'It may have been deleted, or you may not have permission to change it.',
    MISSING_TITLE: 'You can’t edit this record',
    MOVED: 'Another user has changed the times. Check them, then save again.',
    /** {0}: labels of fields, separated by commas. */
    RELATED: 'Another user has changed {0}. Check your changes, then save again.',
    OFFLINE_MESSAGE: 'You can edit it when you’re back online.',
    OFFLINE_TITLE: 'This record isn’t on your phone yet',
  },
});
