/** If this address changes, the QR code in `DialogDeviceInfo.vue` must change, too. */
export const communityLink = 'https://www.velkora.example/community';
