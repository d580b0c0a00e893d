export { EnvironmentContext, EnvironmentProvider, RootEnvironmentProvider } from 'vdom-components';
