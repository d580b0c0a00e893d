export * as DataCollectionUtils from '../collections/common/dataCollectionUtils.ts';
