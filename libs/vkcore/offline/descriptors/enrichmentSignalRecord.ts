import type { RecordValues } from '../../util/values.ts';
import { decodeValues, encodeJSON, listFields } from './json.ts';

/** News and signals of one company. */
export class EnrichmentSignalRecord {
  companyId = '';
  signalData: RecordValues | null = {};
  timestamp = 0;

  getCompanyId(): string {
    return this.companyId;
  }

  getTimestamp(): number {
    return this.timestamp;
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

  toString(): string {
    const { companyId, timestamp } = this;
    return listFields({ companyId, timestamp, signalData: this.signalDataAsString() });
  }
}
