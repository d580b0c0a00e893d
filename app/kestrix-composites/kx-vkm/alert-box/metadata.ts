/*
 * Maps the element's public methods to differently named ones of the view model. Renaming one
 * there requires changing its `internalName` here.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = {
  methods: {
    showAlert: { internalName: 'openAlert' },
    showConfirm: { internalName: 'openConfirm' },
    close: { internalName: 'closeBox' },
    showLoading: { internalName: 'openLoading' },
    hideLoading: { internalName: 'closeLoading' },
    updateLoading: { internalName: 'updateLoadingProgress' },
    openInprogressAlert: {},
  },
};
