/*
 * Connects the runtime to the loaded definition and to the user settings. Both are looked up at
 * each call, so a definition that is loaded or replaced later takes effect without registering
 * again.
 */
import { definitionAccess } from '../model/definitionAccess.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { userSetting } from '../usage/hooks.ts';
import { getLoadedDefinition, getTypeExtensionProvider } from './loadedDefinition.ts';
import { UserSettingsProvider } from './user/userSettingsProvider.ts';

export function registerDefinition(runtime: Runtime): void {
  runtime.provide(definitionAccess, {
    getTypeLibrary: () => getLoadedDefinition()?.typeLib,
    getTypeExtensionProvider,
  });
  runtime.provide(userSetting, (name) => UserSettingsProvider.getInstance().get(name));
}
