export type {
  ConfigOptions,
  LoadedConfig,
  ModuleLoader,
  ModuleSource,
  ViewModelOptions,
  ViewOptions,
} from '../module/elementUtils.ts';
export * as ModuleElementUtils from '../module/elementUtils.ts';
