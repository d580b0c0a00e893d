export { EnvironmentContext, EnvironmentProvider, RootEnvironmentProvider } from './context.tsx';
export type { Environment, EnvironmentOverrides, Theme, TranslationBundle, User } from './environment.ts';
