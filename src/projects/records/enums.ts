/** The three project lists. The words are also their tabs and the `parentRoute` of what opens from them. */
export const ProjectType = { public: 'public', share: 'share', my: 'my' } as const;
export type ProjectType = (typeof ProjectType)[keyof typeof ProjectType];

/** What a user may do with a project or folder, in the service's words. */
export const AccessRightType = {
  Owner: 'Owner',
  Write: 'Write',
  Read: 'Read',
  Deny: 'Deny',
  Copy: 'Copy',
  Export: 'Export',
  Comment: 'Comment',
  Share: 'Share',
  Embed: 'Embed',
  TeamAdmin: 'TeamAdmin',
  Commit: 'Commit',
} as const;
export type AccessRightType = (typeof AccessRightType)[keyof typeof AccessRightType];

export const ItemType = { Null: 0, Folder: 1, Project: 2 } as const;
export type ItemType = (typeof ItemType)[keyof typeof ItemType];
