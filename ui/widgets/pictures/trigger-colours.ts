/** The colours of triggers at rest, by asset folder. For editions whose triggers change colour when they are pulled. */
export const triggerColours = {
  'P6S/White': '#f0f0f0',
  'P6S/Black': '#404040',
  'P6S/RenaTovalis': '#101010',
  'P6S/Yora': '#ffc364',
} as const satisfies Record<string, string>;
