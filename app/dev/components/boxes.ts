/*
 * Uses showBoxes directly as render, so it receives the host itself.
 */
import { showBoxes } from 'kxs/kxcomponentsamples';
import type { Piece } from '../piece.ts';

export const piece: Piece = { title: 'Boxes styled by their props', render: showBoxes };
