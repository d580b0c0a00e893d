/*
 * Shows the state of the server and the type of connection on the start page. `showServer` gets
 * the texts and the icon for the state from `wordsFor`, then writes them into elements that it
 * finds by their ids. Nothing is stored here between calls, but the retry button keeps its
 * visibility in the page during a check.
 */
import type { ConnectionType } from 'platform';
import type { IconName } from '../icons/names.ts';
import type { ServerState } from './serverState.ts';

interface Words {
  readonly title: string;
  readonly text: string;
  readonly server: string;
  readonly icon: IconName;
}

const connections: Readonly<Record<ConnectionType, string>> = {
  wifi: 'Wi-Fi',
  cellular: 'Mobile data',
  none: 'Offline',
  unknown: 'Online',
};

/**
 * Has no default case, so that the compiler can report a new kind of state that has no words yet.
 */
function wordsFor(state: ServerState): Words {
  switch (state.kind) {
    case 'checking':
      return { title: 'Checking', text: 'Asking the CRM server for an answer.', server: 'Waiting', icon: 'sync' };
    case 'answers':
      return {
        title: 'Ready',
        text: 'The CRM server answers.',
        server: `Answered in ${state.milliseconds} ms`,
        icon: 'check_circle_s',
      };
    case 'silent':
      return {
        title: 'No answer',
        text: 'Make sure that the CRM server is running, then try again.',
        server: 'Does not answer',
        icon: 'error_s',
      };
    case 'offline':
      return {
        title: 'You are offline',
        text: 'The CRM server is asked again as soon as you are back online.',
        server: 'Out of reach',
        icon: 'cloud_off',
      };
  }
}

/**
 * Fails with the missing id, instead of leaving a part of the page silently out of date.
 */
function element(id: string): HTMLElement {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The start page has no #${id}`);
  return found;
}

/** Shows a state in the page's own markup. */
export function showServer(state: ServerState, connection: ConnectionType): void {
  const { title, text, server, icon } = wordsFor(state);
  element('start').dataset.state = state.kind;
  element('start-title').textContent = title;
  element('start-text').textContent = text;
  element('start-connection').textContent = connections[connection];
  // Only "none" counts as offline, so an unknown connection gets the plain cloud, in line with its
  // label "Online".
  element('start-connection-icon').textContent = (connection === 'none' ? 'cloud_off' : 'cloud') satisfies IconName;
  element('start-server').textContent = server;
  element('start-server-icon').textContent = icon;
  const retry = element('start-retry');
  // Stays where it is, with the keyboard's focus, while its check runs.
  if (state.kind !== 'checking') retry.hidden = state.kind !== 'silent';
  // A retry after "silent" leaves the button visible but marked as disabled. If the server then
  // answers, it's hidden.
  retry.ariaDisabled = `${state.kind === 'checking'}`;
}
