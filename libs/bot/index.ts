export type { ConversationMessage } from './core/messages.ts';
export type { VoiceMessage } from './core/services.ts';
export { ConnectionState } from './core/transport.ts';
export { WebSDK } from './sdk/webSdk.ts';
