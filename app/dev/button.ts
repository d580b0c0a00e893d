import { make } from './make.ts';

const className = 'vkm-button vkm-button-small vkm-button-second';

export const button = (label: string, onclick: () => unknown): HTMLButtonElement =>
  make('button', { type: 'button', className, onclick }, label);

/** Same button as markup for a view. `listener` is a binding expression. */
export const boundButton = (listener: string, content: string): string =>
  `<button type="button" class="${className}" on-click="[[${listener}]]">${content}</button>`;
