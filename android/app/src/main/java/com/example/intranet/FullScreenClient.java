package com.example.intranet;

import android.graphics.Color;
import android.view.View;
import android.view.ViewGroup;
import android.view.Window;
import androidx.core.view.WindowCompat;
import androidx.core.view.WindowInsetsCompat;
import androidx.core.view.WindowInsetsControllerCompat;
import com.getcapacitor.Bridge;
import com.getcapacitor.BridgeWebChromeClient;

/** Supports full-screen videos. Capacitor's own client shows the button for it, but the button has no effect. */
class FullScreenClient extends BridgeWebChromeClient {

    private final Window window;
    private View video;

    FullScreenClient(Bridge bridge) {
        super(bridge);
        window = bridge.getActivity().getWindow();
    }

    @Override
    public void onShowCustomView(View view, CustomViewCallback callback) {
        video = view;
        video.setBackgroundColor(Color.BLACK);
        screen().addView(video, new ViewGroup.LayoutParams(ViewGroup.LayoutParams.MATCH_PARENT, ViewGroup.LayoutParams.MATCH_PARENT));
        bars().hide(WindowInsetsCompat.Type.systemBars());
    }

    @Override
    public void onHideCustomView() {
        screen().removeView(video);
        video = null;
        bars().show(WindowInsetsCompat.Type.systemBars());
    }

    private ViewGroup screen() {
        return (ViewGroup) window.getDecorView();
    }

    private WindowInsetsControllerCompat bars() {
        return WindowCompat.getInsetsController(window, window.getDecorView());
    }
}
