/** Styles of cards, tables, forms and attachments. */
export const structuredMessageStyle = `
.wrapper .messages-wrapper:has(.card-message-horizontal, .message-bubble-tabular-message) {
  max-inline-size: 100%;
}
.wrapper .card-message-content {
  position: relative;
  max-inline-size: 100%;
}
.wrapper .card-message-cards {
  display: flex;
  flex-direction: column;
  gap: 8px;
}
.wrapper .card-message-horizontal .card-message-cards {
  flex-direction: row;
  padding-inline-end: 56px;
  overflow-x: auto;
  scroll-behavior: smooth;
  scrollbar-width: none;
}
.wrapper .card {
  display: flex;
  flex: none;
  flex-direction: column;
  box-sizing: border-box;
  inline-size: 252px;
  max-inline-size: 100%;
  padding: 12px 14px;
  border-radius: 12px;
  overflow: hidden;
  overflow-wrap: anywhere;
  color: var(--color-bot-text);
  background: var(--color-bot-message-background);
}
.wrapper .card-component {
  color: inherit;
  text-decoration: none;
}
.wrapper .card-image {
  display: block;
  inline-size: calc(100% + 28px);
  max-inline-size: none;
  margin: -12px -14px 12px;
  background: var(--color-attachment-placeholder);
}
.wrapper .card-image-link {
  color: var(--color-links);
}
.wrapper .card-title {
  font-weight: 600;
}
.wrapper .card-description {
  margin-block-start: 4px;
  color: var(--color-text-light);
}
.wrapper .card-actions {
  margin-block-start: auto;
  padding-block-start: 12px;
}
.wrapper .next-wrapper,
.wrapper .prev-wrapper {
  position: absolute;
  z-index: 1;
  inset-block: 0;
  align-items: center;
  inline-size: 56px;
  pointer-events: none;
}
.wrapper :is(.next-wrapper, .prev-wrapper):not(.none) {
  display: flex;
}
.wrapper .next-wrapper {
  inset-inline-end: 0;
  justify-content: flex-end;
  background: linear-gradient(to right, transparent, var(--color-conversation-background));
}
.wrapper .prev-wrapper {
  inset-inline-start: 0;
  background: linear-gradient(to left, transparent, var(--color-conversation-background));
}
[dir="rtl"] .wrapper .next-wrapper {
  background: linear-gradient(to left, transparent, var(--color-conversation-background));
}
[dir="rtl"] .wrapper .prev-wrapper {
  background: linear-gradient(to right, transparent, var(--color-conversation-background));
}
[dir="rtl"] .wrapper :is(.next, .previous) svg {
  scale: -1 1;
}
.wrapper .icon:is(.next, .previous) {
  color: #161513;
  background: var(--color-card-nav-button);
  box-shadow: 0 1px 4px rgb(0 0 0 / 30%);
  pointer-events: auto;
}
.wrapper .icon:is(.next, .previous):hover {
  background: var(--color-card-nav-button-hover);
}
.wrapper .icon:is(.next, .previous):focus-visible {
  background: var(--color-card-nav-button-focus);
}

.wrapper .message-bubble-tabular-message {
  padding: 0;
  overflow: hidden;
  color: var(--color-table-text);
  background: var(--color-table-background);
}
.wrapper .table-message-wrapper {
  overflow-x: auto;
}
.wrapper .table-message {
  min-inline-size: 100%;
  border-collapse: collapse;
}
.wrapper :is(.table-message-heading, .table-message-item) {
  min-inline-size: 120px;
  padding: 10px 14px;
}
.wrapper .table-message-headings {
  background: var(--color-table-header-background);
}
.wrapper .table-message-row {
  border-block-start: 1px solid var(--color-table-separator);
}
.wrapper .table-message-row:hover {
  background: var(--color-row-item-background-hover);
}
.wrapper .table-message-item a {
  display: inline-block;
  max-inline-size: 200px;
  vertical-align: bottom;
}
.wrapper .tableform-message .table-message-row {
  cursor: pointer;
}
.wrapper .tableform-message :is(.table-message-heading:last-child, .button-cell) {
  position: sticky;
  inset-inline-end: 0;
  min-inline-size: 36px;
  padding: 4px;
  background: inherit;
}
.wrapper .tableform-message .table-message-row {
  background: var(--color-table-background);
}
.wrapper .table-message-item-form-toggle {
  transition: rotate 0.25s;
}
.wrapper .rotate-180 {
  rotate: 180deg;
}
/* Hidden because the bubble above has the same text. The page can show this header instead. */
.wrapper .form-message-header {
  display: none;
  padding: 12px 14px 0;
  font-weight: 600;
}
.wrapper .form-message-item {
  display: flex;
  flex-wrap: wrap;
  gap: 12px 24px;
  padding: 12px 14px;
}
.wrapper .form-message-item + .form-message-item {
  border-block-start: 1px solid var(--color-table-separator);
}
.wrapper .form-message-field {
  inline-size: 100%;
}
.wrapper .form-message-field-col-2 {
  inline-size: calc(50% - 12px);
}
.wrapper :is(.form-message-key, .results-page-status, .attachment-title) {
  text-align: -webkit-match-parent;
  text-align: match-parent;
}
.wrapper .form-message-key {
  font-size: 0.875em;
  opacity: 0.8;
}
.wrapper .results-page-status {
  padding: 10px 14px;
  border-block-start: 1px solid var(--color-table-separator);
  font-size: 0.875em;
}

.wrapper .attachment {
  margin: -8px -14px;
  border-radius: inherit;
  overflow: hidden;
}
.wrapper .attachment-placeholder {
  justify-content: center;
  min-inline-size: 228px;
  min-block-size: 88px;
  max-block-size: 230px;
  overflow: hidden;
  color: var(--color-attachment-text);
  background: var(--color-attachment-placeholder);
}
.wrapper .attachment-icon svg {
  inline-size: 48px;
  block-size: 48px;
}
.wrapper .attachment-image {
  display: block;
  cursor: zoom-in;
}
.wrapper :is(.attachment-audio, .attachment-video) {
  inline-size: 100%;
}
.wrapper .attachment-icon:has(+ .attachment-fallback) {
  margin-inline-start: 12px;
}
.wrapper .attachment-fallback {
  padding: 12px;
}
.wrapper .message-bubble .attachment-fallback a {
  color: inherit;
}
.wrapper .attachment-footer {
  gap: 8px;
  block-size: 50px;
  padding-inline: 14px 6px;
  color: var(--color-attachment-text);
  background: var(--color-attachment-footer);
}
.wrapper .attachment-title {
  overflow: hidden;
  text-overflow: ellipsis;
  white-space: nowrap;
}
.wrapper .attachment-controls {
  flex: none;
}
.wrapper .message-bubble .attachment-controls a {
  color: inherit;
}
`;
