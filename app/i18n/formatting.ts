/** What stands on a card for a yes, where the yes alone would say nothing. */
export const formatting = {
  labels: {
    Critical: 'Critical',
    Owner: 'Owner',
    PRIMARY_OF: 'Primary {0}',
    EXTERNAL_OF: 'External {0}',
  },
};
