/** The invitation to the players' community. Its picture for phones is drawn from it. */
export const communityLink = 'https://www.velkora.example/community';
