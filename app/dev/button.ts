import { make } from './make.ts';

const className = 'vkm-button vkm-button-small vkm-button-second';

/** A button to try a sample with. */
export const button = (label: string, onclick: () => unknown): HTMLButtonElement =>
  make('button', { type: 'button', className, onclick }, label);

/** The same in a view, where `listener` is an expression. */
export const boundButton = (listener: string, content: string): string =>
  `<button type="button" class="${className}" on-click="[[${listener}]]">${content}</button>`;
