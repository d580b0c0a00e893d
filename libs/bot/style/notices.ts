/**
 * Styles of elements between the messages or in front of them: typing indicator, spinner, banners, web pages and
 * images.
 */
export const noticeStyle = `
@keyframes typing-cue {
  from { background: var(--color-typing-indicator); }
  to { background: color-mix(in srgb, var(--color-typing-indicator) 25%, transparent); }
}
@keyframes spin {
  to { rotate: 360deg; }
}
@keyframes banner-in {
  from { opacity: 0; translate: 0 -20px; }
}
@keyframes banner-out {
  to { opacity: 0; translate: 0 -20px; }
}
@keyframes webview-slide-in-bottom {
  from { translate: 0 100%; }
}
@keyframes webview-slide-out-bottom {
  to { translate: 0 100%; }
}

.wrapper .relative-timestamp {
  inline-size: fit-content;
  font-size: 0.75em;
  color: var(--color-timestamp);
}
.wrapper .relative-timestamp.has-message-icon {
  margin-inline: 40px;
}
.wrapper .relative-timestamp.right {
  margin-inline-start: auto;
}
.wrapper .typing-cue-wrapper {
  display: flex;
  align-items: center;
  min-block-size: 16px;
}
.wrapper .typing-cue,
.wrapper .typing-cue::before,
.wrapper .typing-cue::after {
  inline-size: 8px;
  block-size: 8px;
  border-radius: 50%;
  background: var(--color-typing-indicator);
  animation: typing-cue 0.5s 0.25s infinite alternate;
}
.wrapper .typing-cue {
  position: relative;
  margin-inline: 12px;
}
.wrapper .typing-cue::before,
.wrapper .typing-cue::after {
  position: absolute;
  inset-inline-start: -12px;
  content: "";
  animation-delay: 0s;
}
.wrapper .typing-cue::after {
  inset-inline-start: 12px;
  animation-delay: 0.5s;
}
.wrapper .spinner svg {
  display: block;
  inline-size: 48px;
  block-size: 48px;
  animation: spin 1s linear infinite;
}
.wrapper .spinner circle {
  fill: none;
  stroke: currentcolor;
  stroke-width: 5px;
  stroke-linecap: round;
  stroke-dasharray: 90 164;
}

.wrapper .dialog-wrapper {
  position: absolute;
  z-index: 20;
  inset: 0;
  overflow: hidden;
}
.wrapper .prompt-banner-background {
  position: absolute;
  inset: 0;
  background: rgb(0 0 0 / 20%);
}
.wrapper .prompt-banner {
  position: absolute;
  inset-block-start: 30%;
  inset-inline: 8px;
  box-sizing: border-box;
  max-inline-size: 450px;
  min-block-size: 48px;
  max-block-size: 60%;
  margin-inline: auto;
  padding: 12px 16px;
  border-radius: 12px;
  overflow-y: auto;
  color: var(--color-popup-text);
  background: var(--color-popup-background);
  box-shadow: 0 4px 16px rgb(0 0 0 / 25%);
  animation: banner-in 0.2s both;
}
.wrapper .prompt-banner-out {
  animation: banner-out 0.2s both;
}
.wrapper .prompt-banner-main-content {
  justify-content: flex-start;
  gap: 12px;
  padding-inline-end: 36px;
}
.wrapper :is(.message-title, .message-description, .prompt-banner-text, .prompt-banner-description) {
  text-align: -webkit-match-parent;
  text-align: match-parent;
}
.wrapper .prompt-banner-text {
  font-weight: 600;
}
.wrapper .prompt-banner-description {
  margin-block-start: 4px;
}
.wrapper .prompt-banner-close-button {
  position: absolute;
  inset-block-start: 6px;
  inset-inline-end: 6px;
}
.wrapper .end-conversation-prompt .prompt-banner-close-button {
  display: none;
}
.wrapper .action-wrapper {
  margin-block-start: 16px;
}
.wrapper .popup-action {
  justify-content: center;
  inline-size: 49%;
  min-block-size: 34px;
  border: 1px solid currentcolor;
  border-radius: 18px;
  font: inherit;
  font-weight: 600;
  color: var(--color-popup-button-text);
  background: var(--color-popup-button-background);
  cursor: pointer;
}
.wrapper .popup-action.filled {
  border-color: var(--color-popup-button-text);
  color: var(--color-popup-button-background);
  background: var(--color-popup-button-text);
}

.wrapper .webview-container {
  position: absolute;
  z-index: 10;
  inset-block-end: 0;
  inset-inline: 0;
  flex-direction: column;
  background: var(--color-conversation-background);
  box-shadow: 0 -4px 16px rgb(0 0 0 / 25%);
}
.wrapper .webview-container:not(.none) {
  display: flex;
}
.wrapper .webview-container-open {
  animation: webview-slide-in-bottom 0.4s cubic-bezier(0.25, 0.46, 0.45, 0.94) both;
}
.wrapper .webview-container-close {
  animation: webview-slide-out-bottom 0.4s cubic-bezier(0.55, 0.085, 0.68, 0.53) both;
}
.wrapper .webview-header {
  flex: none;
  gap: 8px;
  padding: 4px;
  padding-inline-start: 16px;
  color: var(--color-header-text);
  background: var(--color-header-background);
}
.wrapper .webview-container .spinner {
  position: absolute;
  inset: 50% auto auto 50%;
  margin: -24px;
}
.wrapper .webview {
  flex: 1;
  inline-size: 100%;
  border: 0;
}
.wrapper .webview-error {
  position: absolute;
  inset-block-end: 8px;
  inset-inline: 8px;
  gap: 8px;
  padding: 8px 8px 8px 16px;
  border-radius: 12px;
  color: var(--color-popup-text);
  background: var(--color-popup-background);
  box-shadow: 0 2px 8px rgb(0 0 0 / 25%);
}
.wrapper .webview-error a {
  color: var(--color-links);
}

.image-preview-wrapper {
  box-sizing: border-box;
  inline-size: 100vw;
  block-size: 100dvh;
  max-inline-size: none;
  max-block-size: none;
  padding: 0;
  border: 0;
  color: #fff;
  background: rgb(0 0 0 / 80%);
}
.image-preview-wrapper[open] {
  display: flex;
  flex-direction: column;
}
.image-preview-header {
  display: flex;
  align-items: center;
  justify-content: space-between;
  gap: 12px;
  padding: 8px 12px 8px 16px;
}
.image-preview-title {
  overflow: hidden;
  text-overflow: ellipsis;
  white-space: nowrap;
}
.wrapper .image-preview-close {
  color: #fff;
}
.image-preview {
  max-inline-size: 100%;
  min-block-size: 0;
  margin: auto;
  object-fit: contain;
}

@media (prefers-reduced-motion: reduce) {
  .wrapper :is(.prompt-banner, .webview-container, .table-message-item-form-toggle) {
    transition: none;
    animation-duration: 1ms;
  }
  .wrapper .card-message-horizontal .card-message-cards {
    scroll-behavior: auto;
  }
}
`;
