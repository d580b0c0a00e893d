export { type ComponentClass, type ComponentMetadata, DefaultsUtils } from '../kernel/metadata/componentDefaults.ts';
