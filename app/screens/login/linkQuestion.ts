import { observable } from 'kxs/kxobservable';
import { registrableNameOf } from '../../auth/serverName.ts';
import type LoginViewModel from './viewModel.ts';

/** Asks before the user is led to a server that a link names: anybody can write one, and make it look familiar. */
export class LinkQuestion {
  readonly title = observable('');
  readonly text = observable('');
  #accept: (() => void) | undefined;

  constructor(private readonly screen: LoginViewModel) {}

  /** `accept` is called if the user agrees. Otherwise the sign-in begins as if there had been no link. */
  ask(host: string, accept: () => void): void {
    const { envDetails, text } = this.screen;
    this.#accept = accept;
    this.title.value = text('LINK_TITLE', registrableNameOf(host));
    this.text.value = envDetails ? text('LINK_TEXT_LEAVE', envDetails.hostUrl) : text('LINK_TEXT');
    this.screen.changeCurrentView('linkQuestion');
  }

  readonly accept = (): void => this.#accept?.();

  readonly decline = (): void => void this.screen._startLoginProcess();
}
