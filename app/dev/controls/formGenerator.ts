/*
 * Hands the host to showForms and passes its result back.
 */
import 'kxs/kxinputtext';
import { showForms } from 'kxs/kxformsamples';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Forms from lists of fields',
  render(host) {
    return showForms(host);
  },
};
