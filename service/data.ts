// What the local service knows when it starts. Each subject keeps its own records here, in memory.
export type User = {
  id: string;
  username: string;
  /** As the app enciphers it. */
  password: string;
  nickname: string;
  avatar: string;
  phoneNumber: string;
};

export function createData() {
  return {
    users: [] as User[],
    /** Session cookie to user name. */
    sessions: new Map<string, string>(),
  };
}

export type Data = ReturnType<typeof createData>;
