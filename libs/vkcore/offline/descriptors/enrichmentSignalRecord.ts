import type { RecordValues } from '../../util/values.ts';
import { decodeValues, encodeJSON, listFields } from './json.ts';
import { TimedDescrip } from './timedDescrip.ts';

/** News and signals of one company. */
export class EnrichmentSignalRecord extends TimedDescrip {
  companyId = '';
  signalData: RecordValues | null = {};

  getCompanyId(): string {
    return this.companyId;
  }

  getSignalData(): RecordValues {
    return this.signalData ?? {};
  }

  signalDataAsString(): string {
    return encodeJSON(this.signalData);
  }

  signalDataFromString(text: string | null | undefined): void {
    this.signalData = decodeValues(text);
  }

  override toString(): string {
    const { companyId, timestamp } = this;
    return listFields({ companyId, timestamp, signalData: this.signalDataAsString() });
  }
}
