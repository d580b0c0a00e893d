export type { ConversationMessage, MessageInput, SkillMessage } from './core/messages.ts';
export type { ChatPlatform, VoiceMessage } from './core/services.ts';
export { ConnectionState } from './core/transport.ts';
export type { ChatServices } from './sdk/createCore.ts';
export type { ChatSettings } from './sdk/settings.ts';
export { WebSDK } from './sdk/webSdk.ts';
export { ChatWidget, type WidgetPlatform } from './widget/chatWidget.ts';
export * as parts from './widget/parts.ts';
