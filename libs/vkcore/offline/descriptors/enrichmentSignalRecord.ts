/*
 * Declares the fields of a company's signals and formats them as text.
 */
import type { RecordValues } from '../../util/values.ts';
import { withAccessors } from './accessors.ts';
import { listFields } from './json.ts';

class SignalFields {
  companyId = '';
  timestamp = 0;
  signalData: RecordValues | null = {};

  /**
   * After signalDataFromString('') the field is null: this returns {}, but signalDataAsString an
   * empty text.
   */
  getSignalData(): RecordValues {
    return this.signalData ?? {};
  }
}

/** News and signals of one company. */
export class EnrichmentSignalRecord extends withAccessors(SignalFields) {
  override toString(): string {
    const { companyId, timestamp } = this;
    return listFields({ companyId, timestamp, signalData: this.signalDataAsString() });
  }
}
