import { Runtime } from '../../runtime/runtime.ts';
import type { ScriptData } from './scriptData.ts';

/** The app's own scripts, ready to run. */
export interface AppScriptsProvider {
  getAppScripts(): Promise<ScriptData>;
}

class Registration {
  provider: AppScriptsProvider | undefined;
}

/** Apart from all that works with scripts, which the login does not load. */
export function setAppScriptsProvider(provider: AppScriptsProvider): void {
  Runtime.current.get(Registration).provider = provider;
}

export const readAppScripts = async (): Promise<ScriptData | undefined> =>
  Runtime.current.get(Registration).provider?.getAppScripts();
