import { type DateFormatter, formatDate, formatDateTime } from './dates.ts';

/** Formats dates for query values. */
export class CoreDateFormatter implements DateFormatter {
  /** `isElastic`: for the search service, which expects times in UTC. The other services expect local times. */
  constructor(private readonly options: { readonly isElastic: boolean }) {}

  formatDate(date: Date): string {
    return formatDate(date);
  }

  formatDateTime(date: Date): string {
    return this.options.isElastic ? date.toISOString().replace('Z', '+0000') : formatDateTime(date);
  }
}
