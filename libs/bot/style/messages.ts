/** Styles of messages and their buttons. `prefixClasses` adds the window's prefix to the class names. */
export const messageStyle = `
.wrapper .message-block {
  align-items: flex-start;
  justify-content: flex-start;
  gap: 8px;
  margin-block: 8px;
}
.wrapper .message-block.right {
  flex-direction: row-reverse;
}
.wrapper .icon-wrapper {
  flex: none;
  inline-size: 32px;
  block-size: 32px;
}
.wrapper .message-icon {
  inline-size: 32px;
  block-size: 32px;
  border-radius: 50%;
}
.wrapper .messages-wrapper {
  min-inline-size: 0;
  max-inline-size: 90%;
}
.wrapper .message-list {
  align-items: flex-start;
  gap: 4px;
}
.wrapper .right .message-list {
  align-items: flex-end;
}
.wrapper .message {
  min-inline-size: 0;
  max-inline-size: 100%;
}
.wrapper .message-wrapper {
  display: flex;
  flex-direction: column;
  align-items: flex-start;
  gap: 2px;
}
.wrapper .right .message-wrapper {
  align-items: flex-end;
}
.wrapper .screen-reader-only {
  position: absolute;
  inline-size: 1px;
  block-size: 1px;
  overflow: hidden;
  clip-path: inset(50%);
  white-space: nowrap;
}

.wrapper .message-bubble {
  box-sizing: border-box;
  min-block-size: 32px;
  max-inline-size: 100%;
  padding: 8px 14px;
  border-radius: 12px;
  overflow-wrap: anywhere;
  text-align: start;
  color: var(--color-bot-text);
  background: var(--color-bot-message-background);
}
.wrapper .right .message-bubble {
  color: var(--color-user-text);
  background: var(--color-user-message-background);
}
.wrapper .left .message-list > .message:last-child > .message-wrapper > .message-bubble:last-child {
  border-end-start-radius: 2px;
}
.wrapper .right .message-list > .message:last-child > .message-wrapper > .message-bubble:last-child {
  border-end-end-radius: 2px;
}
.wrapper .message-bubble a {
  color: var(--color-links);
}
.wrapper .right .message-bubble a {
  color: var(--color-user-links);
}
.wrapper .message-bubble img {
  max-inline-size: 100%;
}
.wrapper .message-bubble pre {
  white-space: pre-wrap;
}
.wrapper .message-bubble :is(p, ul, ol):first-child {
  margin-block-start: 0;
}
.wrapper .message-bubble :is(p, ul, ol):last-child {
  margin-block-end: 0;
}
.wrapper .plain-text {
  white-space: pre-line;
}
.wrapper .message-header {
  font-weight: 600;
}
.wrapper .message-footer {
  font-size: 0.875em;
}
.wrapper .message-bubble.error {
  border: 1px dashed var(--color-error-border);
  color: var(--color-error-text);
  background: var(--color-error-message-background);
}
.wrapper .message-with-icon {
  display: flex;
  gap: 8px;
}
.wrapper .message-with-icon .message-icon {
  inline-size: 20px;
  block-size: 20px;
}
.wrapper .error :is(.message-icon, .message-title) {
  color: var(--color-error-title);
}
.wrapper .message-title {
  font-weight: 600;
}
.wrapper :is(.youtube-wrapper, .wtb-wrapper) {
  aspect-ratio: 16 / 9;
  inline-size: 100%;
  min-inline-size: 228px;
}
.wrapper :is(.youtube-wrapper, .wtb-wrapper) iframe {
  inline-size: 100%;
  block-size: 100%;
  border: 0;
  border-radius: 6px;
}

.wrapper .action-postback {
  justify-content: center;
  gap: 8px;
  box-sizing: border-box;
  min-block-size: 36px;
  padding: 6px 16px;
  border: 1px solid var(--color-actions-border);
  border-radius: 18px;
  overflow-wrap: anywhere;
  font: inherit;
  font-weight: 600;
  color: var(--color-actions-text);
  background: var(--color-actions-background);
  cursor: pointer;
}
.wrapper .action-postback:hover {
  color: var(--color-actions-text-hover);
  background: var(--color-actions-background-hover);
}
.wrapper .action-postback:focus-visible {
  color: var(--color-actions-text-focus);
  background: var(--color-actions-background-focus);
}
.wrapper .message-global-actions .action-postback {
  border-color: var(--color-global-actions-border);
  color: var(--color-global-actions-text);
  background: var(--color-global-actions-background);
}
.wrapper .message-global-actions .action-postback:hover {
  color: var(--color-global-actions-text-hover);
  background: var(--color-global-actions-background-hover);
}
.wrapper .message-global-actions .action-postback:focus-visible {
  color: var(--color-global-actions-text-focus);
  background: var(--color-global-actions-background-focus);
}
.wrapper .action-postback:disabled {
  opacity: 0.5;
  cursor: not-allowed;
}
.action-image {
  inline-size: 20px;
  block-size: 20px;
}
.wrapper .message-actions,
.wrapper .card-actions {
  display: flex;
  flex-direction: column;
  align-items: stretch;
  gap: 8px;
  margin-block-start: 12px;
}
.wrapper .message-global-actions {
  display: flex;
  flex-flow: row wrap;
  justify-content: flex-start;
  gap: 8px;
  margin-block-start: 8px;
}
@media (pointer: coarse) {
  .wrapper .action-postback {
    min-block-size: 44px;
    border-radius: 22px;
  }
}

.wrapper .rating-wrapper {
  display: flex;
  margin-block-start: 8px;
}
.wrapper .rating-hidden {
  position: absolute;
  opacity: 0;
}
.wrapper .star-label {
  display: flex;
  padding: 6px;
  cursor: pointer;
  color: var(--color-rating-star);
}
.wrapper .rating-star-icon {
  inline-size: 32px;
  block-size: 32px;
}
.wrapper .rating-star-icon path {
  stroke: var(--color-timestamp);
  stroke-width: 0.5px;
}
.wrapper .star-input.active + .star-label {
  color: var(--color-rating-star-fill);
}
.wrapper .star-input:focus-visible + .star-label {
  border-radius: 6px;
  outline: 2px solid currentcolor;
}
.wrapper .star-input:disabled + .star-label {
  cursor: not-allowed;
  filter: brightness(0.8);
}
`;
