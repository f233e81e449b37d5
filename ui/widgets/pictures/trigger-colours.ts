/** The colours of triggers that aren't pulled, by asset folder. */
export const triggerColours = {
  'P6S/White': '#f0f0f0',
  'P6S/Black': '#404040',
  'P6S/RenaTovalis': '#101010',
  'P6S/Yora': '#ffc364',
} as const satisfies Record<string, string>;
