/*
 * Lets showMessages fill the host, adding only a title.
 */
import { showMessages } from 'kxs/kxcomponentsamples';
import type { Piece } from '../piece.ts';

export const piece: Piece = { title: 'Messages', render: showMessages };
