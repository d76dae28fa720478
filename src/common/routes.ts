// Every route by its name, with the parameters that it is opened with.
export type Routes = {
  StartUp: undefined;
  Login: undefined;
  BindAccount: undefined;
  BindAccountLogin: { type: ThirdParty };
  Register: { type?: ThirdParty } | undefined;
  CloseAccount: undefined;
  /** `third` says whether WeChat and whether Apple can prove who the user is. */
  VerifyClose: { type: 1 | 2 | 3 | 4; third?: [weChat: boolean, apple: boolean] };
  ToWeb: { url: string };
  UserAgreement: undefined;
  PrivacyAgreement: undefined;
  ForgetPassword: undefined;
  About: undefined;
  Scan: undefined;
  WebLoginTip: { token: string };
  SetUp: undefined;
  SetName: undefined;
  SetPhone: { token?: string } | undefined;
  VerificationBindPhone: undefined;
  Home: undefined;
  /**
   * `order` is what the user has chosen for the list that the folder stands in, and `around` are the folders that he came
   * through, the outermost first, each with the way back to it.
   */
  FolderList: {
    folderItem: { id: string | number; folderName: string };
    parentRoute: string;
    order?: { field: string; ascending: boolean } | undefined;
    around?: readonly { id: string | number; folderName: string; comeBack: () => void }[] | undefined;
  };
  DocumentList: { projectName: string; parentRoute: string };
  /** A document of the current project. */
  Workspace: { documentId: string };
};

export type RouteName = keyof Routes;

/** An account of another service that signs in here. */
export type ThirdParty = 'wx' | 'apple';
