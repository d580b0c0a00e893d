export { DataCollectionEditUtils, type EditEndDetail } from '../collections/common/dataCollectionEditUtils.ts';
