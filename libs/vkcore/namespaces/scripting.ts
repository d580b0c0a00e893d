export { UserPreferencesWrapper } from '../scripting/api/userPreferencesWrapper.ts';
export { ScriptRunner } from '../scripting/engine/scriptRunner.ts';
export { AssistantFieldUpdateNotifier } from '../scripting/events/assistantFieldUpdateNotifier.ts';
export { CommitProcessor } from '../scripting/events/commitProcessor.ts';
export { FieldUpdateNotifierRegistry } from '../scripting/events/fieldUpdateNotifierRegistry.ts';
export { ScriptProcessorFactory } from '../scripting/events/scriptProcessor.ts';
export { type AppScriptsProvider, setAppScriptsProvider } from '../scripting/metadata/appScripts.ts';
export { ScriptingMetaDataProvider } from '../scripting/metadata/scriptingMetaDataProvider.ts';
