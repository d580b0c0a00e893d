import { topic } from './translate.ts';

/** Texts shown while a business card is being scanned, and afterwards. */
export const say = topic({
  scan: {
    START_SCAN: 'Getting ready',
    LOAD_IMAGE: 'Opening the photo',
    ANALYSE_IMAGE: 'Checking the photo',
    IDENTIFY_CORNER: 'Finding the card',
    PRE_PROCESS: 'Preparing the photo',
    EXTRACT_TEXT: 'Reading the card',
    RECOGNIZE_COMPLETE: 'Sorting the details',
    SCAN_COMPLETE: 'Done',
    SCAN_PARSE_ERROR_BASE: 'Couldn’t read the card.',
    SCAN_BRIGHTNESS_ERROR_BASE: 'The photo is too dark to read.',
    SCAN_BLURRED_ERROR_BASE: 'The photo is blurry.',
    SCAN_RESOLUTION_ERROR_BASE: 'The photo is too small to read: it’s only {0} pixels across.',
    SCAN_PREPROCESSING_ERROR_BASE: 'Couldn’t read any text.',
    CONTACT_ERROR_HINT: 'Try a sharp photo in which the card fills the screen, or enter the contact yourself.',
    LEAD_ERROR_HINT: 'Try a sharp photo in which the card fills the screen, or enter the lead yourself.',
    CONTACT_SCAN_BRIGHTNESS_ERROR_HINT: 'Try again with more light, or enter the contact yourself.',
    LEAD_SCAN_BRIGHTNESS_ERROR_HINT: 'Try again with more light, or enter the lead yourself.',
    SCAN_PARTIAL_SCAN_BASE_SINGULAR: 'Found on the card: {0}.',
    SCAN_PARTIAL_SCAN_BASE_PLURAL: 'Found on the card: {0}.',
    CONTACT_SCAN_PARTIAL_SCAN_HINT: 'Check the contact before you save it.',
    LEAD_SCAN_PARTIAL_SCAN_HINT: 'Check the lead before you save it.',
  },
});
