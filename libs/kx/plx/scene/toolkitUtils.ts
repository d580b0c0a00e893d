import { getIconStyle, getIconStyles, getImageUrl, getImageUrls } from './classStyles.ts';
import { cleanDragDataContext, createDragImage } from './dragImage.ts';

export const ToolkitUtils = {
  getImageUrls,
  getImageUrl,
  getIconStyles,
  getIconStyle,
  cleanDragDataContext,
  _getDragFeedbackSVG: createDragImage,
  /** Over an area that can be panned, and while it is. */
  getGrabCursor: () => 'grab',
  getGrabbingCursor: () => 'grabbing',
} as const;
