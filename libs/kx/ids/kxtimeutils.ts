export type { ReferenceArea, TimeValue } from '../locale/time/timeUtils.ts';
export { TimeUtils } from '../locale/time/timeUtilsNamespace.ts';
