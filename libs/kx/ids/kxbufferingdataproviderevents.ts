export { BufferingDataProviderSubmittableChangeEvent } from '../providers/buffering/submittableChangeEvent.ts';
