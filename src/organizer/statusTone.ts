/** The colour of a post's status, the same in every list of posts. */
export const statusTone = (status: string) =>
  status === 'upcoming' ? 'accent' : status === 'live' ? 'win' : 'neutral';
