import type { ViewModelContext } from 'kxs/kxcomposite';
import type { BotMessageProperties } from './contract.ts';

export class BotMessageModel {
  constructor({ element }: ViewModelContext<BotMessageProperties>) {
    element.classList.add('kx-vkm-component');
  }
}
