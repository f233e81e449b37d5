export const en_US = {
  Cancel: 'Cancel',
} as const;
