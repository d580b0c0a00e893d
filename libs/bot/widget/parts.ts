/** Parts of the chat window, for pages that render a conversation themselves. */
export { mergeSettings } from '../sdk/mergeSettings.ts';
export { prefixClasses, style } from '../style/index.ts';
export { Banner } from './dom/banner.ts';
export { DOMUtil } from './dom/domUtil.ts';
export { MESSAGE_SIDE, wrapMessageBlock } from './dom/messageFrames.ts';
export { MessageComponentFactory } from './messages/messageComponentFactory.ts';
export { createLoadingMessage, createNotice } from './notices/notices.ts';
export { RelativeTimestampComponent } from './notices/relativeTimestamp.ts';
export { TypingIndicatorComponent } from './notices/typingIndicator.ts';
export { WebViewComponent } from './webView/webViewComponent.ts';
