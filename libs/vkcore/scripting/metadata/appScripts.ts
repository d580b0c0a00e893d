import { Runtime } from '../../runtime/runtime.ts';
import type { ScriptData } from './scriptData.ts';

/** Provides the app's own scripts, ready to run. */
export interface AppScriptsProvider {
  getAppScripts(): Promise<ScriptData>;
}

class Registration {
  provider: AppScriptsProvider | undefined;
}

/** Separate from the rest of the scripting code, which isn't loaded for the sign-in. */
export function setAppScriptsProvider(provider: AppScriptsProvider): void {
  Runtime.current.get(Registration).provider = provider;
}

export const readAppScripts = async (): Promise<ScriptData | undefined> =>
  Runtime.current.get(Registration).provider?.getAppScripts();
