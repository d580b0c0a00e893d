import { type ComponentChildren, createContext } from 'preact';
import { useContext, useMemo } from 'preact/hooks';
import { LayerManager } from '../layer/index.ts';
import { type EnvironmentOverrides, mergeEnvironments, pageEnvironment } from './environment.ts';

export const EnvironmentContext = createContext(pageEnvironment);

interface ProviderProps {
  readonly environment: EnvironmentOverrides;
  readonly children?: ComponentChildren;
}

/** Overrides parts of the environment for the components inside. */
export function EnvironmentProvider({ environment, children }: ProviderProps) {
  const outer = useContext(EnvironmentContext);
  const value = useMemo(() => mergeEnvironments(outer, environment), [outer, environment]);
  return <EnvironmentContext.Provider value={value}>{children}</EnvironmentContext.Provider>;
}

/** Starts a new environment that takes nothing from a surrounding one, and provides a host for popups. */
export function RootEnvironmentProvider({ environment, children }: ProviderProps) {
  const value = useMemo(() => mergeEnvironments(pageEnvironment, environment), [environment]);
  return (
    <EnvironmentContext.Provider value={value}>
      <LayerManager>{children}</LayerManager>
    </EnvironmentContext.Provider>
  );
}
