import '../messages/strategies/namespace.ts';
import '../widget/namespace.ts';

export { ComponentMessaging, type MessagingStrategyClass } from '../messages/strategies/componentMessaging.ts';
export { ComponentValidity } from '../messages/strategies/componentValidity.ts';
export { DefaultMessagingStrategy } from '../messages/strategies/defaultMessagingStrategy.ts';
export type { MessagedControl, MessagingContent } from '../messages/strategies/messagingContent.ts';
export { MessagingStrategy } from '../messages/strategies/messagingStrategy.ts';
export { PlaceholderMessagingStrategy } from '../messages/strategies/placeholderMessagingStrategy.ts';
export { DataProviderFeatureChecker } from '../providers/featureChecker.ts';
export { Test } from '../widget/automation.ts';
export { BaseComponent, type SubIdLocator } from '../widget/baseComponent.ts';
export { defineWidget, type OptionsIn, type OptionsOf } from '../widget/bridge/defineWidget.ts';
export * from '../widget/components.ts';
export { createWidget, getWidget, getWidgets, removeNode, type WidgetType } from '../widget/elementWidgets.ts';
export type { WidgetCallback } from '../widget/events.ts';
export type { BaseOptions } from '../widget/optionOwner.ts';
export type { OptionChange, OptionFlags } from '../widget/options/flags.ts';
