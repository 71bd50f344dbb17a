import { adminSearchPlayerAccounts, adminSetPlayerTags, type AdminPlayerAccount } from '../../backend/administration';

/**
 * Gives a player a tag or takes it away, and answers with all the tags that the player has then. The server only takes
 * whole lists: each is made from the one it has now, so that another administrator's change stands.
 */
export async function changeTag(
  { userId, handle }: Pick<AdminPlayerAccount, 'userId' | 'handle'>,
  slug: string,
  isWanted: boolean,
): Promise<string[]> {
  const account = (await adminSearchPlayerAccounts(handle)).find((found) => found.userId === userId);
  if (!account) throw new Error('This player profile no longer exists.');
  if (account.tags.includes(slug) === isWanted) return account.tags;
  const tags = isWanted ? [...account.tags, slug] : account.tags.filter((tag) => tag !== slug);
  await adminSetPlayerTags(userId, tags);
  return tags;
}
