/*
 * Lets showTexts do the rendering under a title given here.
 */
import { showTexts } from 'kxs/kxcomponentsamples';
import type { Piece } from '../piece.ts';

export const piece: Piece = { title: 'Texts of the components', render: showTexts };
