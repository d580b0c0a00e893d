export { TagCloud } from '../charts/tagcloud/tagCloud.ts';
export type { TagCloudItemOptions, TagCloudOptions } from '../charts/tagcloud/tagCloudOptions.ts';
