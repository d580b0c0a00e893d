/** What forms for records say. */
export const forms = {
  labels: {
    required: 'Required',
    CONTACT_ADDRESS: 'Address',
  },
  accessibility: {
    CLEAR_FIELD: 'Clear {0}',
    launchPicker: 'Choose from a list',
  },
  products: {
    ADD_PRODUCT: 'Add product',
    EDIT_PRODUCT: 'Change product',
  },
};
