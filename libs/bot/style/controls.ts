/** Styles of the footer, the suggestions and the menus. */
export const controlStyle = `
@keyframes popup-in {
  from { scale: 0; }
}

.wrapper .footer {
  position: relative;
  flex: none;
  color: var(--color-footer-button-fill);
  background: var(--color-footer-background);
}
.wrapper .footer-mode-keyboard {
  align-items: flex-end;
  min-block-size: 56px;
  padding-inline-start: 12px;
}
.wrapper .user-input {
  flex: 1;
  box-sizing: border-box;
  min-inline-size: 0;
  min-block-size: 44px;
  margin: 6px 0;
  padding: 12px 14px;
  border: 1px solid var(--color-input-border);
  border-radius: 22px;
  font: inherit;
  line-height: 20px;
  text-align: -webkit-match-parent;
  text-align: match-parent;
  color: var(--color-input-text);
  background: var(--color-input-background);
  resize: none;
}
.wrapper .user-input::placeholder {
  color: inherit;
  opacity: 0.75;
}
.wrapper .user-input:focus-visible {
  outline: 2px solid var(--color-links);
  outline-offset: -1px;
}
.wrapper .footer-actions {
  flex: none;
  gap: 2px;
  padding-block: 6px;
  padding-inline: 6px 12px;
}
.wrapper .icon.footer-button {
  inline-size: 44px;
  block-size: 44px;
}
.wrapper .footer-button:hover:enabled {
  color: var(--color-footer-button-fill-hover);
  background: var(--color-footer-button-background-hover);
}
.wrapper .icon.button-send,
.wrapper .icon.button-send:hover:enabled {
  color: var(--color-input-background);
  background: var(--color-footer-button-fill);
}
.wrapper .mode-keyboard :is(.footer-mode-voice, .button-switch-kbd),
.wrapper .mode-voice .button-switch-voice,
.wrapper .footer-button.none {
  display: none;
}
.wrapper .footer-mode-voice {
  justify-content: center;
  block-size: 60px;
  background: var(--color-visualizer-container-background);
}
.wrapper .footer-visualizer-wrapper {
  max-inline-size: 296px;
  block-size: 32px;
}

.wrapper .autocomplete-items {
  position: absolute;
  z-index: 5;
  inset-block-end: 100%;
  inset-inline: 8px;
  padding: 4px;
  border-radius: 12px;
  overflow-y: auto;
  color: var(--color-input-text);
  background: var(--color-input-background);
  box-shadow: 0 2px 12px rgb(0 0 0 / 25%);
}
.wrapper .autocomplete-items > * {
  padding: 10px 12px;
  border-radius: 8px;
  overflow-wrap: anywhere;
  cursor: pointer;
}
.wrapper .autocomplete-items > :is(.autocomplete-active, :hover) {
  background: var(--color-popup-item-background-hover);
}
.wrapper .autocomplete-items > .autocomplete-active {
  outline: 2px solid var(--color-links);
  outline-offset: -2px;
}

.wrapper .popup {
  position: absolute;
  z-index: 15;
  display: none;
  box-sizing: border-box;
  min-inline-size: 140px;
  max-block-size: calc(100% - 128px);
  margin: 0;
  padding: 4px;
  border-radius: 12px;
  overflow-y: auto;
  list-style: none;
  color: var(--color-popup-text);
  background: var(--color-popup-background);
  box-shadow: 0 2px 12px rgb(0 0 0 / 30%);
}
.wrapper .popup.expand {
  display: block;
  animation: popup-in 0.2s cubic-bezier(0.25, 0.46, 0.45, 0.94) backwards;
}
.wrapper :is(.action-menu, .language-selection-menu) {
  inset-block-start: 50px;
  transform-origin: top right;
}
.wrapper .language-selection-menu {
  z-index: 16;
}
.wrapper .share-popup-list {
  inset-block-end: 54px;
  max-block-size: 60dvh;
  transform-origin: bottom right;
}
[dir="rtl"] .wrapper :is(.action-menu, .language-selection-menu) {
  transform-origin: top left;
}
[dir="rtl"] .wrapper .share-popup-list {
  transform-origin: bottom left;
}
.wrapper .popup > li {
  display: flex;
  gap: 12px;
  align-items: center;
  box-sizing: border-box;
  min-block-size: 48px;
  padding: 4px 12px;
  border-radius: 8px;
  cursor: pointer;
}
.wrapper .popup > li:is(:hover, .active) {
  background: var(--color-popup-item-background-hover);
}
.wrapper .popup > li.active {
  font-weight: 600;
}
.wrapper .popup > li:focus-visible {
  outline: 2px solid var(--color-links);
  outline-offset: -2px;
}
.wrapper .popup > li.disable {
  opacity: 0.5;
  pointer-events: none;
}
.wrapper .popup > li > :is(svg, img) {
  flex: none;
  inline-size: 20px;
  block-size: 20px;
}
.wrapper .popup .text {
  flex: 1;
  text-align: -webkit-match-parent;
  text-align: match-parent;
}
.wrapper .arrow-icon {
  display: flex;
}
[dir="rtl"] .wrapper .arrow-icon {
  scale: -1 1;
}
.wrapper .action-menu > #action-menu-option-lang:not(:first-child) {
  border-block-start: 1px solid var(--color-popup-horizontal-rule);
  border-start-start-radius: 0;
  border-start-end-radius: 0;
}

@media (prefers-reduced-motion: reduce) {
  .wrapper .popup.expand {
    animation: none;
  }
}
`;
