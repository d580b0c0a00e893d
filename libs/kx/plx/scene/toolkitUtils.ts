import { getIconStyle, getIconStyles, getImageUrl, getImageUrls } from './classStyles.ts';
import { cleanDragDataContext, createDragImage } from './dragImage.ts';

export const ToolkitUtils = {
  getImageUrls,
  getImageUrl,
  getIconStyles,
  getIconStyle,
  cleanDragDataContext,
  _getDragFeedbackSVG: createDragImage,
  /** Cursors for an area that can be panned, before and during panning. */
  getGrabCursor: () => 'grab',
  getGrabbingCursor: () => 'grabbing',
} as const;
