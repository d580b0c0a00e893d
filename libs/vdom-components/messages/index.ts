export { ComponentMessage, ComponentMessageContainer } from './componentMessage.tsx';
export { type BannerMessage, MessageBanner } from './messageBanner.tsx';
export { type MessageItem, MessagesContext, MessagesManager } from './messagesManager.tsx';
export {
  MessageCloseButton,
  MessageDetail,
  MessageStartIcon,
  MessageSummary,
  MessageTimestamp,
} from './parts.tsx';
export { type FieldMessage, type Severity, severities } from './severity.ts';
export { TransitionGroup, type TransitionItem } from './transitionGroup.tsx';
export * from './values.ts';
