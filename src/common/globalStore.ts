import {
  combineReducers,
  configureStore,
  createSlice,
  type PayloadAction,
  type ThunkAction,
  type UnknownAction,
} from '@reduxjs/toolkit';
import { type TypedUseSelectorHook, useSelector } from 'react-redux';
import { type ApiReply, accepted, formOf, httpClient } from './httpClient.ts';
import type { AppMarket } from './update/appMarkets.ts';
import { userSession } from './userSession.ts';

const nobody = {
  userName: '',
  userId: '' as string | number,
  avatar: '',
  /** Null until the user has chosen one. */
  nickName: '' as string | null,
  phoneNumber: '',
  /** Until the service has told the number, an empty one doesn't mean that none is bound. */
  isPhoneKnown: false,
};

const identityManager = createSlice({
  name: 'identityManager',
  initialState: nobody,
  reducers: {
    setUserName(state, { payload }: PayloadAction<string>) {
      state.userName = payload;
    },
    setUserId(state, { payload }: PayloadAction<string | number>) {
      state.userId = payload;
    },
    setAvatar(state, { payload }: PayloadAction<string>) {
      state.avatar = payload;
    },
    setNickName(state, { payload }: PayloadAction<string | null>) {
      state.nickName = payload;
    },
    setPhoneNumber(state, { payload }: PayloadAction<string>) {
      state.phoneNumber = payload;
      state.isPhoneKnown = true;
    },
    logout: () => nobody,
  },
});

const assembly = createSlice({
  name: 'assembly',
  initialState: { selectMateType: 1 },
  reducers: {
    changeSelectMateType(state, { payload }: PayloadAction<number>) {
      state.selectMateType = payload;
    },
  },
});

type VersionData = {
  versionModalVisible: boolean;
  versionUpdateInfo: string;
  versionUpdateCode: string;
  versionUpdateLink: string;
  versionCompare: '' | 'main' | 'second';
  storeList: AppMarket[];
  currentVersion: string;
};

const noUpdate: VersionData = {
  versionModalVisible: false,
  versionUpdateInfo: '',
  versionUpdateCode: '',
  versionUpdateLink: '',
  versionCompare: '',
  storeList: [],
  currentVersion: '',
};

const checkVersion = createSlice({
  name: 'checkVersion',
  initialState: { versionData: noUpdate },
  reducers: {
    setVersionData(state, { payload }: PayloadAction<Partial<VersionData>>) {
      Object.assign(state.versionData, payload);
    },
  },
});

const guide = createSlice({
  name: 'guide',
  initialState: { step: -1 },
  reducers: {
    setStep(state, { payload }: PayloadAction<number>) {
      state.step = payload;
    },
    nextStep(state) {
      state.step += 1;
    },
  },
});

const task = createSlice({
  name: 'task',
  initialState: { convertCount: 0, uploadCount: 0, downloadCount: 0 },
  reducers: {
    addConvert(state) {
      state.convertCount += 1;
    },
    addUpload(state) {
      state.uploadCount += 1;
    },
    addDownload(state) {
      state.downloadCount += 1;
    },
  },
});

const reducer = combineReducers({
  identityManager: identityManager.reducer,
  assembly: assembly.reducer,
  checkVersion: checkVersion.reducer,
  guide: guide.reducer,
  task: task.reducer,
});

type GlobalState = ReturnType<typeof reducer>;

export const globalStore = configureStore({ reducer });
export const useGlobal: TypedUseSelectorHook<GlobalState> = useSelector;

export const { setUserName, setUserId, setAvatar, setNickName, setPhoneNumber, logout } =
  identityManager.actions;
export const { changeSelectMateType } = assembly.actions;
export const { setVersionData } = checkVersion.actions;
export const { setStep, nextStep } = guide.actions;
export const { addConvert, addUpload, addDownload } = task.actions;

type AccountInfo = { id: string | number; username: string; nickname: string | null; avatar: string };

/** Loads the signed-in user's identity. The phone number is asked for even when the first answer was a refusal. */
export function getUserInfo(): ThunkAction<Promise<void>, GlobalState, unknown, UnknownAction> {
  return async (dispatch, getState) => {
    const current = userSession.watch();
    const info = await httpClient.get<{ code: number; data: AccountInfo }>('/account/info');
    if (!current()) return;
    if (info.code === 200) {
      dispatch(setAvatar(info.data.avatar));
      dispatch(setUserId(info.data.id));
      dispatch(setUserName(info.data.username));
      dispatch(setNickName(info.data.nickname));
    }
    const form = formOf({ username: getState().identityManager.userName });
    const user = httpClient.post<ApiReply<{ phoneNumber: string }>>('/account/getuserinfo', form, true);
    const { phoneNumber } = await accepted(user);
    if (current()) dispatch(setPhoneNumber(phoneNumber));
  };
}
