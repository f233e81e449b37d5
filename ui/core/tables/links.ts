/** Invites players to their community. The QR code in `DialogDeviceInfo.vue` is generated from this address. */
export const communityLink = 'https://www.velkora.example/community';
