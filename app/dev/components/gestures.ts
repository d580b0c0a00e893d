/*
 * Uses showGestures as render, without a wrapper around its result.
 */
import { showGestures } from 'kxs/kxcomponentsamples';
import type { Piece } from '../piece.ts';

export const piece: Piece = { title: 'Gestures and presses', render: showGestures };
