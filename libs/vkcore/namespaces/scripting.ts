export { UserPreferencesWrapper } from '../scripting/api/userPreferencesWrapper.ts';
export { ScriptRunner } from '../scripting/engine/scriptRunner.ts';
export { type AppScriptsProvider, ScriptingMetaDataProvider } from '../scripting/metadata/scriptingMetaDataProvider.ts';
