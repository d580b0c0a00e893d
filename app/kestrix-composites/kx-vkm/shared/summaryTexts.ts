/*
 * Adds the record summary texts to the framework's configuration when imported.
 */
import { Config } from 'kxs/kxconfig';
import { recordSummary } from '../../../i18n/recordSummary.ts';

void Config.addStrings({ root: recordSummary });
