/**
 * Colors of the three themes. Hosts may replace values by searching for the name in the text, so each declaration must
 * have a space after the colon and end with a semicolon.
 */
export const paletteStyle = `
.wrapper {
  --color-branding: #c0533f;
  --color-text: #161513;
  --color-text-light: #5c5752;

  --color-header-background: #f1efed;
  --color-header-text: #161513;
  --color-header-button-fill: #161513;
  --color-header-button-fill-hover: #161513;
  --color-header-button-background-hover: rgb(22 21 19 / 4%);

  --color-conversation-background: #f5f4f2;
  --color-timestamp: #655f5c;
  --color-typing-indicator: #655f5c;
  --color-horizontal-rule-background: #cfcac4;

  --color-bot-message-background: #ffffff;
  --color-bot-text: #161513;
  --color-user-message-background: #e4e1dd;
  --color-user-text: #161513;
  --color-error-message-background: #fff8f7;
  --color-error-border: #dc5c5e;
  --color-error-title: #c93520;
  --color-error-text: #161513;

  --color-card-nav-button: #ffffff;
  --color-card-nav-button-hover: #f1efed;
  --color-card-nav-button-focus: #f1efed;

  --color-actions-background: #ffffff;
  --color-actions-background-hover: #f5f4f2;
  --color-actions-background-focus: #f5f4f2;
  --color-actions-border: #8b8580;
  --color-actions-text: #161513;
  --color-actions-text-hover: #161513;
  --color-actions-text-focus: #161513;

  --color-global-actions-background: transparent;
  --color-global-actions-background-hover: rgb(22 21 19 / 4%);
  --color-global-actions-background-focus: rgb(22 21 19 / 4%);
  --color-global-actions-border: #8b8580;
  --color-global-actions-text: #161513;
  --color-global-actions-text-hover: #161513;
  --color-global-actions-text-focus: #161513;

  --color-links: #c0533f;
  --color-user-links: #963d2c;
  --color-rating-star: #ececec;
  --color-rating-star-fill: #f0cc71;

  --color-attachment-placeholder: #e4e1dd;
  --color-attachment-footer: #ffffff;
  --color-attachment-text: #161513;

  --color-footer-background: #ffffff;
  --color-footer-button-fill: #161513;
  --color-footer-button-fill-hover: #161513;
  --color-footer-button-background-hover: rgb(22 21 19 / 4%);
  --color-input-background: #ffffff;
  --color-input-border: #8b8580;
  --color-input-text: #161513;
  --color-visualizer-container-background: #f1efed;
  --color-visualizer: #161513;

  --color-notification-badge-background: #c93520;
  --color-notification-badge-text: #ffffff;

  --color-popup-background: #ffffff;
  --color-popup-text: #161513;
  --color-popup-button-background: #ffffff;
  --color-popup-button-text: #161513;
  --color-popup-horizontal-rule: #cfcac4;
  --color-popup-item-background-hover: rgb(22 21 19 / 4%);

  --color-table-header-background: #f1efed;
  --color-table-background: #ffffff;
  --color-table-text: #161513;
  --color-table-separator: #e4e1dd;
  --color-row-item-background-hover: #f5f4f2;
}
.wrapper.classic {
  --color-branding: #025e7e;
  --color-header-background: #025e7e;
  --color-header-text: #ffffff;
  --color-header-button-fill: #ffffff;
  --color-header-button-fill-hover: #ffffff;
  --color-header-button-background-hover: rgb(255 255 255 / 15%);
  --color-conversation-background: #ffffff;
  --color-bot-message-background: #e5f1ff;
  --color-user-message-background: #ececec;
  --color-actions-border: #025e7e;
  --color-actions-text: #025e7e;
  --color-actions-text-hover: #025e7e;
  --color-actions-text-focus: #025e7e;
  --color-global-actions-border: #025e7e;
  --color-global-actions-text: #025e7e;
  --color-global-actions-text-hover: #025e7e;
  --color-global-actions-text-focus: #025e7e;
  --color-links: #0e7295;
  --color-user-links: #025e7e;
  --color-attachment-placeholder: #ececec;
  --color-attachment-footer: #e5f1ff;
  --color-footer-button-fill: #025e7e;
  --color-footer-button-fill-hover: #025e7e;
  --color-visualizer: #025e7e;
  --color-table-header-background: #d3e5f8;
  --color-table-background: #f4f9ff;
  --color-table-separator: #d3e5f8;
  --color-row-item-background-hover: #e5f1ff;
}
.wrapper.fernwick-dark {
  --color-text: #ffffff;
  --color-text-light: #e4e1dd;
  --color-header-background: #201e1c;
  --color-header-text: #ffffff;
  --color-header-button-fill: #ffffff;
  --color-header-button-fill-hover: #ffffff;
  --color-header-button-background-hover: rgb(255 255 255 / 15%);
  --color-conversation-background: #3a3631;
  --color-timestamp: #e4e1dd;
  --color-typing-indicator: #ffffff;
  --color-horizontal-rule-background: #8b8580;
  --color-bot-message-background: #655f5c;
  --color-bot-text: #ffffff;
  --color-user-message-background: #ffffff;
  --color-card-nav-button: #f7e0a1;
  --color-card-nav-button-hover: #fbedc7;
  --color-card-nav-button-focus: #fbedc7;
  --color-actions-background: transparent;
  --color-actions-background-hover: rgb(255 255 255 / 10%);
  --color-actions-background-focus: rgb(255 255 255 / 10%);
  --color-actions-border: #ffffff;
  --color-actions-text: #ffffff;
  --color-actions-text-hover: #ffffff;
  --color-actions-text-focus: #ffffff;
  --color-global-actions-background-hover: rgb(255 255 255 / 10%);
  --color-global-actions-background-focus: rgb(255 255 255 / 10%);
  --color-global-actions-border: #ffffff;
  --color-global-actions-text: #ffffff;
  --color-global-actions-text-hover: #ffffff;
  --color-global-actions-text-focus: #ffffff;
  --color-links: #f7e0a1;
  --color-attachment-placeholder: #4b4641;
  --color-attachment-footer: #655f5c;
  --color-attachment-text: #ffffff;
  --color-footer-background: #201e1c;
  --color-footer-button-fill: #ffffff;
  --color-footer-button-fill-hover: #ffffff;
  --color-footer-button-background-hover: rgb(255 255 255 / 15%);
  --color-input-background: #3a3631;
  --color-input-text: #ffffff;
  --color-visualizer-container-background: #201e1c;
  --color-visualizer: #ffffff;
  --color-popup-background: #201e1c;
  --color-popup-text: #ffffff;
  --color-popup-button-background: #201e1c;
  --color-popup-button-text: #ffffff;
  --color-popup-horizontal-rule: #655f5c;
  --color-popup-item-background-hover: rgb(255 255 255 / 10%);
  --color-table-header-background: #4b4641;
  --color-table-background: #655f5c;
  --color-table-text: #ffffff;
  --color-table-separator: #8b8580;
  --color-row-item-background-hover: #716b67;
}
`;
