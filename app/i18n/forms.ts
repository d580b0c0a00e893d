/** What forms for records say. */
export const forms = {
  labels: {
    required: 'Required',
  },
};
