/*
 * Uses showVisuals as render, so its result reaches the caller unchanged.
 */
import { showVisuals } from 'kxs/kxcomponentsamples';
import type { Piece } from '../piece.ts';

export const piece: Piece = { title: 'Icons, texts and badges', render: showVisuals };
