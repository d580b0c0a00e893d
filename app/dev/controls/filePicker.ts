/*
 * Shows file pickers in several setups and writes the outcome of the last selection to one shared
 * note. A single handler on the host serves all pickers, for accepted and rejected files alike.
 * The returned function ends both listeners through one abort signal.
 */
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import 'kxs/kxbutton';
import 'kxs/kxfilepicker';

const samples = {
  'Any files': '<kx-file-picker></kx-file-picker>',
  'One photo':
    '<kx-file-picker accept=\'["image/*"]\' selection-mode="single" primary-text="Add a photo"></kx-file-picker>',
  Disabled: '<kx-file-picker disabled></kx-file-picker>',
  'With a custom button': `<kx-file-picker><kx-button slot="trigger" chroming="outlined">Attach</kx-button>
    </kx-file-picker>`,
};

export const piece: Piece = {
  title: 'File picker',
  render(host) {
    // The status role makes screen readers announce new text without moving the focus.
    const log = make('p', { className: 'workbench-note', role: 'status' });
    for (const [name, markup] of Object.entries(samples)) {
      const container = make('div', {});
      container.innerHTML = markup;
      host.append(make('h3', {}, name), container);
    }
    host.append(log);
    const ended = new AbortController();
    const showFiles = (event: Event) => {
      if (!(event instanceof CustomEvent)) return;
      const { files, messages } = event.detail;
      // Accepted files give their names, such as "a.png, b.png". Without files, the first
      // message's summary is shown, and if that is missing too, join turns undefined into an empty
      // text.
      const texts = files ? [...files].map((file: File) => file.name) : [messages?.[0]?.summary];
      log.textContent = texts.join(', ');
    };
    // These events don't bubble, so they are captured.
    for (const type of ['kxSelect', 'kxInvalidSelect']) {
      host.addEventListener(type, showFiles, { capture: true, signal: ended.signal });
    }
    return () => ended.abort();
  },
};
