export {
  BufferingDataProvider,
  type BufferingDataProviderOptions,
  type BufferingEvents,
  type SubmissionResult,
  type SubmissionStatus,
} from '../providers/buffering/bufferingDataProvider.ts';
export type { Edit } from '../providers/buffering/editBuffer.ts';
