/** Styles of the window itself: its position and animations, its header, and the conversation pane. */
export const windowStyle = `
@keyframes scale-in-br {
  from { scale: 0; }
}
@keyframes scale-out-br {
  to { scale: 0.01; }
}
@keyframes scale-in-center {
  from { scale: 0; }
}
@keyframes scale-out-center {
  to { scale: 0; }
}

.wrapper {
  --width-full-screen: 375px;
  --position-top: auto;
  --position-left: auto;
  --position-right: 20px;
  --position-bottom: 20px;
}
.wrapper:not(.embedded) {
  position: fixed;
  z-index: 10000;
  inset: var(--position-top) var(--position-right) var(--position-bottom) var(--position-left);
  inline-size: 48px;
  block-size: 48px;
}
.wrapper .button {
  position: absolute;
  inset: 0;
  justify-content: center;
  inline-size: 48px;
  block-size: 48px;
  padding: 0;
  border: 0;
  color: #ffffff;
  background: var(--color-branding);
  cursor: pointer;
  touch-action: none;
}
.wrapper .button-icon {
  max-inline-size: 100%;
  pointer-events: none;
}
.wrapper .notification-badge {
  position: absolute;
  inset-block-start: -8px;
  inset-inline-end: -8px;
  box-sizing: border-box;
  min-inline-size: 20px;
  padding-inline: 5px;
  border-radius: 10px;
  font-size: 12px;
  font-weight: 600;
  text-align: center;
  color: var(--color-notification-badge-text);
  background: var(--color-notification-badge-background);
}

.wrapper .widget {
  position: relative;
  align-items: stretch;
  box-sizing: border-box;
  overflow: hidden;
  text-align: start;
  background: var(--color-conversation-background);
}
.wrapper .widget.none {
  display: none;
}
.wrapper.embedded :is(.open, .widget) {
  block-size: 100%;
}
.wrapper:not(.embedded) .widget {
  position: absolute;
  right: calc(0px - var(--position-right));
  bottom: calc(0px - var(--position-bottom));
  inline-size: 100vw;
  block-size: 85dvh;
  max-block-size: calc(100dvh - 60px);
  border-radius: 6px 6px 0 0;
  box-shadow: 0 -4px 32px rgb(0 0 0 / 20%);
  transform-origin: bottom right;
}
.wrapper.pos-left:not(.embedded) .widget {
  right: auto;
  left: calc(0px - var(--position-left));
  transform-origin: bottom left;
}
@media (min-width: 426px) {
  .wrapper:not(.embedded) .widget {
    right: 0;
    bottom: 0;
    inline-size: var(--width-full-screen);
    max-inline-size: calc(100vw - var(--position-right));
    block-size: 620px;
    border-radius: 6px;
  }
  .wrapper.pos-left:not(.embedded) .widget {
    left: 0;
    max-inline-size: calc(100vw - var(--position-left));
  }
}
.wrapper.expanded .widget {
  animation: scale-in-br 0.25s 0.2s cubic-bezier(0.25, 0.46, 0.45, 0.94) backwards;
}
.wrapper.collapsed .widget {
  animation: scale-out-br 0.25s cubic-bezier(0.55, 0.085, 0.68, 0.53) forwards;
}
.wrapper.collapsed:not(.drag) .button {
  animation: scale-in-center 0.25s 0.2s cubic-bezier(0.25, 0.46, 0.45, 0.94) backwards;
}
.wrapper.expanded:not(.drag) .button {
  animation: scale-out-center 0.25s cubic-bezier(0.55, 0.085, 0.68, 0.53) forwards;
}
@media (min-width: 900px) {
  .wrapper.embedded {
    font-size: 16px;
    line-height: 24px;
  }
  .wrapper.embedded .messages-wrapper {
    max-inline-size: min(90%, 680px);
  }
  .wrapper.embedded button:not(.icon) {
    min-block-size: 44px;
  }
}
@media (min-width: 1024px) {
  .wrapper.embedded .messages-wrapper {
    max-inline-size: min(90%, 780px);
  }
}

.wrapper .header {
  flex: none;
  gap: 8px;
  box-sizing: border-box;
  min-block-size: 56px;
  padding: 6px 8px;
  padding-inline-start: 16px;
  color: var(--color-header-text);
  background: var(--color-header-background);
}
.wrapper .logo {
  flex: none;
  inline-size: auto;
  max-inline-size: 100px;
  block-size: 36px;
}
.wrapper .header-info-wrapper {
  min-inline-size: 0;
}
.wrapper .title {
  overflow: hidden;
  font-weight: 600;
  text-overflow: ellipsis;
  white-space: nowrap;
}
.wrapper .header .title {
  font-size: 16px;
}
.wrapper :is(.subtitle, .connection-status) {
  font-size: 12px;
  line-height: 16px;
}
.wrapper :is(.title, .subtitle, .connection-status) {
  text-align: -webkit-match-parent;
  text-align: match-parent;
}
.wrapper .connection-status {
  text-transform: uppercase;
}
.wrapper .header-gap {
  flex: 1;
}
.wrapper .header-button {
  color: var(--color-header-button-fill);
}
.wrapper .header-button:hover:enabled {
  color: var(--color-header-button-fill-hover);
  background: var(--color-header-button-background-hover);
}
.wrapper .header :is(a, button):focus-visible {
  outline-color: currentcolor;
}
.wrapper .icon:disabled {
  opacity: 0.5;
  cursor: not-allowed;
}

.wrapper .conversation-frame {
  position: relative;
  flex: 1;
  min-block-size: 0;
}
.wrapper .conversation {
  position: absolute;
  inset: 0;
  display: flex;
  flex-direction: column;
  overflow: hidden auto;
  overscroll-behavior: contain;
  scroll-behavior: smooth;
}
.wrapper .conversation-pane {
  margin-block-start: auto;
  padding: 8px 16px 16px;
}
.wrapper .conversation-pane.from-top {
  margin-block-start: 0;
}
.wrapper .user-icon .messages-wrapper {
  max-inline-size: calc(90% - 7px);
}
.wrapper .bot-icon .messages-wrapper {
  max-inline-size: calc(90% - 43px);
}
.wrapper .timestamp-header {
  margin-block: 16px 8px;
  font-size: 12px;
  text-align: center;
  color: var(--color-timestamp);
}
.wrapper .message-date {
  margin-block-start: 2px;
  font-size: 12px;
  color: var(--color-timestamp);
}
.wrapper .right .message-date {
  text-align: end;
}
.wrapper .hr {
  gap: 12px;
  margin-block: 16px;
  font-size: 12px;
  color: var(--color-timestamp);
}
.wrapper .hr::before,
.wrapper .hr::after {
  flex: 1;
  block-size: 1px;
  content: "";
  background: var(--color-horizontal-rule-background);
}

@media (prefers-reduced-motion: reduce) {
  .wrapper :is(.widget, .button) {
    animation: none !important;
  }
  .wrapper .conversation {
    scroll-behavior: auto;
  }
}
`;
