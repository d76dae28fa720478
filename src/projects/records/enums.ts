/** The three project lists. The words are also their tabs and the `parentRoute` of what opens from them. */
export const ProjectType = { public: 'public', share: 'share', my: 'my' } as const;
export type ProjectType = (typeof ProjectType)[keyof typeof ProjectType];
