/*
 * Writes, reads, inspects and removes one file through the platform. The path and the content are
 * read from the form at each click, and the results go to the log. Listing is the exception: it
 * ignores the form and starts at the top of the data root.
 */
import type { FilePlace } from 'platform';
import { Runtime } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Files',
  render(host) {
    const { files } = Runtime.current.platform;
    const path = labelledInput('Path', 'workbench/notes.txt');
    const content = labelledInput('Content', 'Send the revised quote.');
    // Gives the place for the current path, so an edit counts from the next click on. The path is
    // relative to the data root.
    const place = (): FilePlace => ({ root: 'data', path: path.input.value });
    host.append(
      make('div', { className: 'workbench-form' }, path.field, content.field),
      actionsWithLog({
        Write: () => files.write(place(), content.input.value),
        Append: () => files.append(place(), content.input.value),
        Read: () => files.readText(place()),
        'File details': () => files.stat(place()),
        'List all': () => files.list({ root: 'data', path: '' }),
        Remove: () => files.remove(place()),
      }),
    );
  },
};
